#pragma once

#include <map>
#include <string>
#include <vector>

#include "DeviceModel/parameters/BinaryBuffer.h"
#include "DeviceModel/parameters/ParameterTypes.h"
#include "framework/dtm/Persistence.h"

class CCommandSelector;
class CPrimitiveParameter;
class CXMLDocumentWriter;
class ICommonServices;
class IDTMNotification;
class IParameters;

// The device model's part of the stored data set.
class IPersistenceService
{
public:
    virtual ~IPersistenceService() = default;
    virtual IPersistence* GetPersistenceObject() = 0;

    // Objects that are stored along, under a name that is also an XML name. The first one with a name stays.
    virtual void RegisterAdditionalData(IPersistence& object, const _bstr_t& name) = 0;
    virtual IPersistence* GetAdditionalData(const _bstr_t& name) const = 0;  // or null

    // The online data set gets their start values back, so that the next read counts as a change.
    virtual void ForgetValues(const std::vector<ParameterID>& ids) = 0;
};

// Stores the values of both data sets, without edits that the user has not applied.
class CPersistenceService : public IPersistenceService, public IPersistence
{
public:
    CPersistenceService(ICommonServices& commonServices, const IParameters& parameters,
                        const CCommandSelector& commands, IDTMNotification& dtmBase)
        : m_commonServices(commonServices), m_parameters(parameters), m_commands(commands), m_dtmBase(dtmBase)
    {
    }

    IPersistence* GetPersistenceObject() override { return this; }
    void RegisterAdditionalData(IPersistence& object, const _bstr_t& name) override;
    IPersistence* GetAdditionalData(const _bstr_t& name) const override;
    void ForgetValues(const std::vector<ParameterID>& ids) override;

    // Neither throws; a failure is logged and shown. Writing then gives an empty text, which is no document.
    void ReadFromXML(const _bstr_t& text) override;
    _bstr_t WriteToXML() override;
    // What was read from the device counts where it can be written and the project has only its start value.
    bool IsDirty() const override;
    void ResetDirty() override;

private:
    // All three under the lock of the data sets.
    void FindUnknownValues();
    void ForgetKnownValues();
    bool HoldsStartValue(const CPrimitiveParameter* parameter) const;

    void WriteDataSets(CXMLDocumentWriter& writer);
    void WriteAdditionalData(CXMLDocumentWriter& writer) const;
    // False when an image is shorter than its data set.
    bool ReadDataSets(IXMLDOMDocument2* document);
    bool ReadDataSet(DataSetId id, const _bstr_t& octets);
    void ReadAdditionalData(IXMLDOMDocument2* document);
    void ReportError(const wchar_t* message, const wchar_t* textKey) const;

    ICommonServices& m_commonServices;
    const IParameters& m_parameters;
    const CCommandSelector& m_commands;
    IDTMNotification& m_dtmBase;
    CBinaryBuffer m_startValues;                        // of the online data set
    std::vector<const CPrimitiveParameter*> m_unknown;  // writable, and the project has their start value
    std::map<std::wstring, IPersistence*, std::less<>> m_additionalData;
};
