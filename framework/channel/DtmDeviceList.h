#pragma once

#include <memory>
#include <vector>

#include "platform/com/Com.h"

// One Device element. It stays in the list's document: who changes it changes the list.
class CDtmDevice
{
public:
    explicit CDtmDevice(IXMLDOMNode* node) : m_node(node) {}
    virtual ~CDtmDevice() = default;

    IXMLDOMNodePtr GetNode() const { return m_node; }

private:
    const IXMLDOMNodePtr m_node;
};

// The devices to which the frame application wants a channel to give addresses.
class CDtmDeviceList
{
public:
    virtual ~CDtmDeviceList() = default;

    void SetXML(const _bstr_t& text);  // a failure leaves the list without a document
    _bstr_t GetXML() const;            // throws without one
    void AddDtmDevice(std::unique_ptr<CDtmDevice> device);
    void Clear();

    // In the document's order.
    const std::vector<std::unique_ptr<CDtmDevice>>& GetDevices() const { return m_devices; }

private:
    IXMLDOMDocument2Ptr m_document;
    std::vector<std::unique_ptr<CDtmDevice>> m_devices;
};
