#pragma once

#include <memory>

#include "platform/com/Com.h"

class CDeviceType;
class IDTMStatus;

// What the DTM says about itself: its versions, its schemas and the device types it serves. A template is
// loaded first; its attribute values "{key}" become language texts.
class CDTMInformationDocument
{
public:
    virtual ~CDTMInformationDocument() = default;

    // Release and build exist for FDT 1.2.1 frames only; for others they are not written and read as 0.
    virtual void SetFdtVersion(unsigned major, unsigned minor, unsigned release, unsigned build) = 0;
    virtual void GetFdtVersion(unsigned& major, unsigned& minor, unsigned& release,
                               unsigned& build) const = 0;

    virtual void SetVersionInformation(const _bstr_t& name, const _bstr_t& vendor, const _bstr_t& version,
                                       const _bstr_t& date) = 0;
    virtual void AddSchemaPath(const _bstr_t& busCategory, const _bstr_t& path) = 0;  // before the others
    virtual void AddDeviceType(const CDeviceType* deviceType) = 0;  // a copy; null adds none
    virtual _bstr_t GetXML() const = 0;
    virtual void LoadTemplate(const _bstr_t& text) = 0;  // a failure leaves no document
    virtual void LoadTemplateFromFile(const _bstr_t& path) = 0;
    virtual IXMLDOMDocument2Ptr GetDocument() const = 0;
    virtual int GetDeviceTypeCount() const = 0;
    virtual bool GetDeviceType(int index, CDeviceType& deviceType) = 0;  // in place: changes show in GetXML
    virtual bool HasDeviceType(const CDeviceType& deviceType) = 0;       // by dtmDevTypeID and name
};

class CDTMInformationDocumentImpl : public CDTMInformationDocument
{
public:
    // The status tells the frame's FDT version; without one it is 1.2.
    explicit CDTMInformationDocumentImpl(const IDTMStatus* status = nullptr) : m_status(status) {}

    void SetFdtVersion(unsigned major, unsigned minor, unsigned release, unsigned build) override;
    void GetFdtVersion(unsigned& major, unsigned& minor, unsigned& release, unsigned& build) const override;
    void SetVersionInformation(const _bstr_t& name, const _bstr_t& vendor, const _bstr_t& version,
                               const _bstr_t& date) override;
    void AddSchemaPath(const _bstr_t& busCategory, const _bstr_t& path) override;
    void AddDeviceType(const CDeviceType* deviceType) override;
    _bstr_t GetXML() const override;
    void LoadTemplate(const _bstr_t& text) override;
    void LoadTemplateFromFile(const _bstr_t& path) override;
    IXMLDOMDocument2Ptr GetDocument() const override { return m_document; }
    int GetDeviceTypeCount() const override;
    bool GetDeviceType(int index, CDeviceType& deviceType) override;
    bool HasDeviceType(const CDeviceType& deviceType) override;

private:
    void Translate();

    IXMLDOMDocument2Ptr m_document;
    const IDTMStatus* const m_status;
};

std::unique_ptr<CDTMInformationDocument> CreateDTMInformationDocument();
