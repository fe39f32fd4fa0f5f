#pragma once

#include <memory>
#include <vector>

#include "framework/dtm/BusInformation.h"

class IContainerServices;

// What a DTM knows of one of its children. It holds the child only while it reads or writes.
class CLinkedDTM
{
public:
    virtual ~CLinkedDTM() = default;

    // False, and logged, when the child cannot be read.
    virtual bool Init(const _bstr_t& systemTag, std::unique_ptr<CBusInformation> busInformation,
                      IContainerServices& services) = 0;
    virtual void SetBusInformation(const _bstr_t& text) = 0;  // into the child, which is then read again
    virtual _bstr_t GetBusInformation() const = 0;
    virtual _bstr_t GetTag() const = 0;
    virtual _bstr_t GetDeviceTypeName() const = 0;
};

class CLinkedDTMImpl : public CLinkedDTM
{
public:
    bool Init(const _bstr_t& systemTag, std::unique_ptr<CBusInformation> busInformation,
              IContainerServices& services) override;
    void SetBusInformation(const _bstr_t& text) override;
    _bstr_t GetBusInformation() const override { return m_busInformation->WriteBusInformation(); }
    _bstr_t GetTag() const override { return m_tag; }
    _bstr_t GetDeviceTypeName() const override { return m_deviceTypeName; }

private:
    bool ReadChild();

    IContainerServices* m_services = nullptr;
    _bstr_t m_systemTag;
    std::unique_ptr<CBusInformation> m_busInformation;
    _bstr_t m_tag;
    _bstr_t m_deviceTypeName;
};

// The children below a channel, in the frame application's order.
class CLinkedDTMList
{
public:
    virtual long GetSize() const = 0;
    virtual CLinkedDTM* GetAt(long index) const = 0;  // until the next Clear or Refresh
    virtual void Clear() = 0;

    // A child that cannot be read is left out.
    virtual void Refresh(const _bstr_t& systemTag, const _bstr_t& channelPath,
                         const _bstr_t& busCategory) = 0;
    virtual ~CLinkedDTMList() = default;
    virtual void SetOwner(IContainerServices* owner) = 0;
};

class CLinkedDTMListImpl : public CLinkedDTMList
{
public:
    long GetSize() const override { return static_cast<long>(m_entries.size()); }
    CLinkedDTM* GetAt(long index) const override;
    void Clear() override { m_entries.clear(); }
    void Refresh(const _bstr_t& systemTag, const _bstr_t& channelPath, const _bstr_t& busCategory) override;
    void SetOwner(IContainerServices* owner) override { m_owner = owner; }

private:
    std::vector<std::unique_ptr<CLinkedDTM>> m_entries;
    IContainerServices* m_owner = nullptr;
};
