#pragma once

#include "framework/dtm/Persistence.h"
#include "framework/foundation/Location.h"

class IDTMStatus;

enum DeviceGraphicState : long
{
    GraphicStateDevice = 0,
    GraphicStateDiagnosis = 1,
    GraphicStateOem = 2,
    GraphicStateNone = 3,
};

enum DocumentClassification : long
{
    DocumentHelp = 0,
    DocumentTechnicalDocumentation = 1,
    DocumentOrderingInformation = 2,
    DocumentMiscellaneous = 3,
};

enum DtmDocumentKind : long
{
    DocumentKindFile = 0,
    DocumentKindUrl = 1,
    DocumentKindExe = 2,
};

enum BusCategoryUsage : long
{
    BusCategorySupported = 0,
    BusCategoryRequired = 1,
    BusCategorySupportedAndRequired = 2,
};

enum LevelOfSupport : long
{
    SupportFull = 0,
    SupportPartial = 1,
};

// A handle of one fdt:DtmDeviceType element: copies share the element and see each other's changes. An empty
// handle throws ErrorNotInitialized. One thread at a time; but while nobody changes a device type that was
// read from a text, any thread may read its values and store it.
class CDeviceType : public IPersistence
{
public:
    CDeviceType() = default;
    CDeviceType(const _bstr_t& text, const IDTMStatus* owner);  // dirty; the owner may be null

    void ReadFromXML(const _bstr_t& text) override;  // takes the first device type of any FDT document
    _bstr_t WriteToXML() override;
    bool IsDirty() const override { return m_dirty; }
    void ResetDirty() override { m_dirty = false; }

    // The document must know the prefix fdt in selections.
    void Attach(IXMLDOMDocument2* document, IXMLDOMNode* element, const IDTMStatus* owner);
    void Clone(CDeviceType& target) const { target = *this; }
    bool IsEmpty() const { return !m_element; }
    bool IsEqual(const CDeviceType& other) const;
    IXMLDOMNodePtr GetNode() const;  // a deep copy

    // An absent text is empty. An absent or malformed number throws as CConversions does.
    _bstr_t GetVerInfo_Name() const;  // must exist
    _bstr_t GetVerInfo_Vendor() const;
    _bstr_t GetVerInfo_Version() const;
    _bstr_t GetVerInfo_Date(bool formatted) const;  // formatted: the user's short date
    _bstr_t GetDeviceTypeInformation() const;
    _bstr_t GetDeviceTypeInformationPath() const;
    _bstr_t GetSubDeviceType() const;
    _bstr_t GetDtmDevTypeID() const;
    unsigned long GetDtmDevTypeIDVersion() const;
    unsigned long GetManufacturerId() const;
    unsigned long GetDeviceTypeId() const;
    bool HasProtocol(const _bstr_t& protocolId) const;

    // These log their failures and find nothing. Language 0 is any.
    _bstr_t GetDeviceIcon(DeviceGraphicState state) const;
    _bstr_t GetDeviceBitmap(DeviceGraphicState state) const;
    bool GetDtmDocument(DocumentClassification classification, unsigned long languageId,
                        DtmDocumentKind& kind, _bstr_t& label, _bstr_t& location, _bstr_t& parameters) const;
    _bstr_t GetCurrentDataSetFormat() const;

    // Documents of the protocols schema; ErrorNoProtocols in place of an empty one.
    _bstr_t ExtractSupportedProtocols() const;
    _bstr_t ExtractRequiredProtocols();  // marks the bus categories that say neither as required, for good

    // These log their failures.
    void SetDtmDevTypeID(const _bstr_t& id);
    void SetDtmDevTypeIDVersion(int version);
    void SetDeviceTypeInformationFromString(const _bstr_t& text);
    void SetDeviceTypeInformationFromFile(const _bstr_t& path);

    void SetSubDeviceType(const _bstr_t& text);
    void SetDeviceTypeId(unsigned long id);
    void SetVersionInfo(const _bstr_t& name, const _bstr_t& vendor, const _bstr_t& version,
                        const _bstr_t& date);

    // The new one stands before the others of its kind; only supported formats are appended.
    void AddDeviceIcon(DeviceGraphicState state, const _bstr_t& path);  // replaces the one without a state
    void AddDeviceBitmap(DeviceGraphicState state, const _bstr_t& path);
    void AddDtmDocument(DocumentClassification classification, unsigned long languageId, DtmDocumentKind kind,
                        const _bstr_t& label, const _bstr_t& location, const _bstr_t& parameters);
    void AddBusCategory(const _bstr_t& busCategory, const _bstr_t& busCategoryName, BusCategoryUsage usage);
    void AddCurrentDataSetFormat(const _bstr_t& dataSetID, const _bstr_t& description);
    void AddSupportedDataSetFormat(const _bstr_t& dataSetID, LevelOfSupport levelOfSupport,
                                   const _bstr_t& description);

private:
    IXMLDOMNode* GetElement(const CLocation& here) const;
    _bstr_t GetValue(const CLocation& here, const wchar_t* selection) const;
    unsigned long GetNumber(const CLocation& here, const wchar_t* selection) const;
    void SetAttribute(const CLocation& here, const wchar_t* name, const _bstr_t& value);

    IXMLDOMNodePtr m_element;
    IXMLDOMDocument2Ptr m_document;  // its selection prefixes live as long as it does
    bool m_dirty = true;
    const IDTMStatus* m_owner = nullptr;
};
