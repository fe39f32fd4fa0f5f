#include "framework/foundation/BaseException.h"

#include <algorithm>
#include <functional>
#include <memory>
#include <string>

#include "framework/foundation/DefaultErrorTexts.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/StringUtilities.h"

IBaseExceptionAdapter::~IBaseExceptionAdapter() = default;

CBaseException::CBaseException(const CLocation& here, WORD code, const _bstr_t& additionalText)
    : m_location(here.GetText()), m_additionalText(additionalText), m_code(code), m_hasError(true)
{
}

CBaseException::CBaseException(const CLocation& here, const _bstr_t& description,
                               const _bstr_t& additionalText)
    : m_location(here.GetText()), m_additionalText(additionalText), m_description(description),
      m_hasError(true)
{
}

CBaseException::CBaseException(const CLocation& here, const _com_error& error)
    : CBaseException(here, ErrorCom, GetComErrorReport(error))
{
}

CBaseException::CBaseException(const CLocation& here, const std::exception& error)
    : CBaseException(here, ErrorStandardException, error.what())
{
}

CBaseException::CBaseException(const CLocation& here, const CBaseException& inner) : CBaseException(inner)
{
    m_location = here.GetText() + L"\n" + inner.m_location;
    m_hasError = true;
}

CBaseException::CBaseException(const CLocation& here, const IBaseExceptionAdapter& error)
    : CBaseException(here, error.GetErrorCode(), error.GetErrorText())
{
    m_location += L"\n";
}

_bstr_t CBaseException::GetDescription() const
{
    if (m_code == ErrorNotSpecified) return m_description;

    const CLanguageSupport& language = GetLanguageSupport();
    const _bstr_t key = language.GetErrorTextKey(m_code);
    return language.HasText(key) ? language.GetText(key) : GetDefaultErrorTexts().GetText(m_code);
}

void CBaseException::Rethrow(const CLocation& here) const
{
    throw CBaseException(here, *this);
}

_bstr_t CBaseException::Format(const _bstr_t& pattern) const
{
    struct Field
    {
        size_t position;
        _bstr_t text;
    };
    std::wstring result(ToView(pattern));
    Field fields[] = {
        {result.find(L"%m"), GetDescription()},
        {result.find(L"%d"), m_additionalText},
        {result.find(L"%s"), m_location      },
    };

    // From the back, so that the other positions stay right.
    std::ranges::sort(fields, std::greater(), &Field::position);
    for (const Field& field : fields)
        if (field.position != result.npos) result.replace(field.position, 2, ToView(field.text));
    return ToBstr(result);
}

HRESULT CBaseException::SetErrorInfo(const CLSID& classId, const IID& interfaceId) const
{
    ICreateErrorInfoPtr info;
    if (SUCCEEDED(CreateErrorInfo(&info)))
    {
        info->SetGUID(interfaceId);
        wchar_t* name = nullptr;
        if (classId != CLSID_NULL && SUCCEEDED(ProgIDFromCLSID(classId, &name)))
        {
            const std::unique_ptr<wchar_t, decltype(&CoTaskMemFree)> owner(name, CoTaskMemFree);
            info->SetSource(name);
        }
        info->SetDescription(GetDescription() + L"");  // never a null pointer
        ::SetErrorInfo(0, IErrorInfoPtr(info));
    }
    return ErrorCodeHResult(m_code);
}

_bstr_t CBaseException::FormatLocation(const char* function, const char* file, unsigned line)
{
    return (std::string(function) + " (" + file + ":" + std::to_string(line) + ")").c_str();
}

_bstr_t GetComErrorReport(const _com_error& error)
{
    return L"Report:\nDescription: " + error.Description() + L"\nError Message: " + error.ErrorMessage() +
           L"\nSource: " + error.Source() + L"\n";
}
