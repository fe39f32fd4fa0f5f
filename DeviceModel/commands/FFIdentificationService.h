#pragma once

#include "platform/com/Com.h"

class CFFH1AccessSynchron;
class ICommonServices;

// Whether the connected device is one that this DTM supports.
class IIdentificationService
{
public:
    virtual ~IIdentificationService() = default;
    virtual bool IsExpectedDeviceTypeConnected() = 0;        // never throws
    virtual _bstr_t GetIdentificationErrorText() const = 0;  // why not, for the user
};

struct FFDeviceIdentity
{
    DWORD manufacturerId = 0;  // 24 bits
    WORD deviceType = 0;
    BYTE deviceRevision = 0;
    BYTE ddRevision = 0;  // of the device description

    bool operator==(const FFDeviceIdentity&) const = default;
};

// Compares what the resource block says of the device with what is expected.
class CFFIdentificationService : public IIdentificationService
{
public:
    // The index is that of the resource block in the object dictionary.
    CFFIdentificationService(CFFH1AccessSynchron& h1Access, WORD resourceBlockIndex,
                             ICommonServices& commonServices);
    CFFIdentificationService(const CFFIdentificationService&) = delete;
    CFFIdentificationService& operator=(const CFFIdentificationService&) = delete;

    void SetVfdTag(const _bstr_t& tag) { m_vfdTag = tag; }
    void SetExpectedIdentity(const FFDeviceIdentity& identity) { m_expected = identity; }

    bool IsExpectedDeviceTypeConnected() override;
    _bstr_t GetIdentificationErrorText() const override { return m_errorText; }

protected:
    CFFH1AccessSynchron& GetFFH1Access() const { return m_h1Access; }
    // False when the device refuses.
    bool ReadFFH1ResourceBlock(WORD objectIndex, _bstr_t& octets, _bstr_t& errorText);
    void SetIdentificationErrorText(const _bstr_t& text) { m_errorText = text; }

private:
    bool CompareIdentity(const FFDeviceIdentity& identity);

    CFFH1AccessSynchron& m_h1Access;
    ICommonServices& m_commonServices;
    const WORD m_resourceBlockIndex;
    _bstr_t m_vfdTag;
    FFDeviceIdentity m_expected;
    _bstr_t m_errorText;
};
