#include "platform/com/Com.h"

// The toolchain declares these two and never defines them; _bstr_t and _variant_t call them for narrow texts.
namespace _com_util
{
BSTR WINAPI ConvertStringToBSTR(const char* text)
{
    if (!text) return nullptr;

    const int length = static_cast<int>(strlen(text));
    const int size = MultiByteToWideChar(CP_ACP, 0, text, length, nullptr, 0);
    BSTR result = SysAllocStringLen(nullptr, size);
    if (!result) _com_raise_error(E_OUTOFMEMORY);
    MultiByteToWideChar(CP_ACP, 0, text, length, result, size);
    return result;
}

char* WINAPI ConvertBSTRToString(BSTR text)
{
    if (!text) return nullptr;

    const int length = static_cast<int>(SysStringLen(text));
    const int size = WideCharToMultiByte(CP_ACP, 0, text, length, nullptr, 0, nullptr, nullptr);
    char* result = new char[size + 1];  // _bstr_t deletes it
    WideCharToMultiByte(CP_ACP, 0, text, length, result, size, nullptr, nullptr);
    result[size] = 0;
    return result;
}
}  // namespace _com_util
