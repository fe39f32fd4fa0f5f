#include "DeviceModel/commands/FFError.h"

#include "DeviceModel/commands/FFCommand.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/TextFormatter.h"
#include "framework/foundation/XMLDocumentWriter.h"

namespace
{
// The error with the names of its class and code: the device's own, or those of the language.
CErrorInfo LookupServiceErrorTexts(CErrorInfo error)
{
    if (error.HasErrorDescription()) return error;

    const auto getEntry = [](signed char number, const _bstr_t& key)
    {
        return CEnumeratorEntry{static_cast<DWORD>(number), GetLanguageText(key + L"_NAME"),
                                GetLanguageText(key + L"_DESC")};
    };
    const _bstr_t classKey = L"FF_FMS_SERVICE_ERROR_" + CConversions::char_to_bstr(error.GetErrorClass());
    const _bstr_t codeKey = classKey + L"_" + CConversions::char_to_bstr(error.GetErrorCode());
    error.SetErrorDescription(getEntry(error.GetErrorClass(), classKey),
                              getEntry(error.GetErrorCode(), codeKey));
    return error;
}
}  // namespace

_bstr_t GetServiceErrorText(const CErrorInfo& error)
{
    if (error.HasErrorDescription()) return error.GetErrorCodeDescription().descriptor;
    const _bstr_t key =
        FormatText(L"FF_FMS_SERVICE_ERROR_%d_%d_DESC", {error.GetErrorClass(), error.GetErrorCode()});
    return GetLanguageSupport().HasText(key) ? GetLanguageText(key) : _bstr_t();
}

_bstr_t BuildFFErrorXml(const CFFCommand& command, const CErrorInfo& refusal)
{
    const CErrorInfo error = LookupServiceErrorTexts(refusal);
    CXMLDocumentWriter writer;
    const auto write = [&writer](const wchar_t* name, const auto& value)
    { writer.SetAttribute(name, value); };

    writer.AddElement(L"FFError");
    write(L"serviceName", command.GetAccess() == CommandAccess::Read ? L"FMS Read" : L"FMS Write");
    write(L"objectIndex", static_cast<long>(command.GetObjectIndex()));
    if (command.GetSubIndex()) write(L"subIndex", static_cast<long>(command.GetSubIndex()));
    write(L"VFDTag", command.GetVfdTag());
    write(L"errorClass", static_cast<long>(error.GetErrorClass()));
    write(L"errorCode", static_cast<long>(error.GetErrorCode()));
    if (error.HasAdditionalCode()) write(L"additionalCode", static_cast<long>(error.GetAdditionalCode()));
    if (error.HasAdditionalDescription()) write(L"additionalDescription", error.GetAdditionalDescription());
    write(L"errorClassName", error.GetErrorClassDescription().name);
    write(L"errorClassDesc", error.GetErrorClassDescription().descriptor);
    write(L"errorCodeName", error.GetErrorCodeDescription().name);
    write(L"errorCodeDesc", error.GetErrorCodeDescription().descriptor);
    return writer.GetXml();
}
