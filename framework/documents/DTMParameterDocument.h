#pragma once

#include <memory>

#include "framework/foundation/FdtEnumerations.h"
#include "platform/interfaces/FdtInterfaces.h"

class CBusInformation;
class CDeviceType;
class IDTMStatus;

// The parameters that a DTM and the frame application exchange: the DTM's own, those that the frame hands in,
// or a child DTM's. One thread at a time.
class CDTMParameterDocument
{
public:
    virtual ~CDTMParameterDocument() = default;
    virtual _bstr_t GetParameters() = 0;  // GetXML, after the owner has brought the document up to date
    virtual void SetDataSetState(long state) = 0;
    virtual DataSetState GetDataSetState() const = 0;
    virtual _bstr_t GetTag() const = 0;
    virtual void SetTag(const _bstr_t& tag) = 0;
    virtual _bstr_t GetXML() const = 0;  // empty without a document
    virtual void SetBusInformation(const CBusInformation& busInformation) = 0;
    virtual void GetBusInformation(CBusInformation& busInformation) const = 0;
    virtual void LoadTemplate(const _bstr_t& text) = 0;  // a failure leaves no document
    virtual void LoadTemplateFromFile(const _bstr_t& path) = 0;
    virtual IXMLDOMDocument2Ptr GetDocument() const = 0;  // selections match names as they are written
    virtual bool HasExportedVariables() const = 0;
    virtual IXMLDOMNodePtr OpenExportedVariables() = 0;  // their list; it is added where there is none
    virtual void RemoveExportedVariables() = 0;
    virtual void SetModifiedInDevice(bool modified) = 0;
    virtual bool GetModifiedInDevice() const = 0;
};

// Where a DTM's own parameter document gets its values. The DTM base implements it.
class IParameterDocumentOwner
{
public:
    virtual ~IParameterDocumentOwner() = default;
    virtual IDTMStatus& GetStatus() = 0;  // its instance text is the device's tag
    virtual CDeviceType& GetDeviceType() = 0;
    virtual bool IsDataSetDirty() = 0;
    virtual IFdtChannelCollectionPtr GetChannelCollection() = 0;
    virtual void UpdateParameterDocument(CDTMParameterDocument& document) = 0;  // the device DTM's share
};

// Only a document with an owner is filled, and only there "{key}" in an attribute means a language text.
class CDTMParameterDocumentImpl : public CDTMParameterDocument
{
public:
    void Init(IParameterDocumentOwner* owner, const _bstr_t& text);  // an empty text: the built-in template

    _bstr_t GetParameters() override;
    void SetDataSetState(long state) override;
    DataSetState GetDataSetState() const override;
    _bstr_t GetTag() const override;
    void SetTag(const _bstr_t& tag) override;
    _bstr_t GetXML() const override;
    void SetBusInformation(const CBusInformation& busInformation) override;
    void GetBusInformation(CBusInformation& busInformation) const override;
    void LoadTemplate(const _bstr_t& text) override;
    void LoadTemplateFromFile(const _bstr_t& path) override;
    IXMLDOMDocument2Ptr GetDocument() const override { return m_document; }
    bool HasExportedVariables() const override;
    IXMLDOMNodePtr OpenExportedVariables() override;
    void RemoveExportedVariables() override;
    void SetModifiedInDevice(bool modified) override;
    bool GetModifiedInDevice() const override;

private:
    void Translate();
    void FillTemplate();
    void FillTag();
    void FillStorageState();
    void FillDataSetState();
    void FillDeviceType();
    void FillChannels();
    void FillModifiedInDevice();

    IXMLDOMDocument2Ptr m_document;
    IParameterDocumentOwner* m_owner = nullptr;
};

std::unique_ptr<CDTMParameterDocument> CreateDTMParameterDocument();  // without owner and document
