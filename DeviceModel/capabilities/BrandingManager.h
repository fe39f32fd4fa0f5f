#pragma once

#include <vector>

#include "framework/foundation/Location.h"

// What the DTM is called and looks like, and what belongs to each device type that it supports: one file
// beside the library. Whatever fails is logged and gives an empty text or null; without a loaded file that is
// all there is.
class CBrandingManager
{
public:
    bool Initialize(const _bstr_t& path);  // a file that cannot be used leaves the previous one in force
    bool IsLoaded() const { return m_document != nullptr; }
    void SetDeviceTypeName(const _bstr_t& name) { m_deviceTypeName = name; }

    _bstr_t GetCompanyHomePageURL() const;

    // Absolute paths. The large picture is also there for "": of the device type that was set, else the first
    // one.
    _bstr_t GetCompanyLogoPath() const;
    _bstr_t GetAboutFilePath() const;
    _bstr_t GetCFFFilePath(const _bstr_t& deviceTypeName) const;
    _bstr_t GetDeviceIconPath(const _bstr_t& deviceTypeName) const;
    _bstr_t GetDevicePicturePath(const _bstr_t& deviceTypeName) const;
    _bstr_t GetLargeDevicePicturePath(const _bstr_t& deviceTypeName) const;

    // A node of the branding document itself.
    IXMLDOMNodePtr GetDeviceIdentInformation(const _bstr_t& deviceTypeName, const _bstr_t& protocolId) const;

    // A copy of the information document, completed with the supported device types.
    IXMLDOMNodePtr GetDTMInformation() const;

private:
    _bstr_t GetPath(const CLocation& here, const wchar_t* selection,
                    const _bstr_t* deviceTypeName = nullptr) const;
    std::vector<IXMLDOMNodePtr> SelectOfDeviceType(const _bstr_t& name, const wchar_t* selection) const;

    IXMLDOMDocument2Ptr m_document;
    _bstr_t m_deviceTypeName;
};
