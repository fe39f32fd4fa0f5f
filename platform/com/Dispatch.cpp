/*
 * Tries type libraries 1 to 3 in turn by adding the resource number to the module's path, and goes
 * on when one fails or lacks the interface.
 */
#include "platform/com/Dispatch.h"
#include "platform/com/Module.h"

ITypeInfoPtr LoadTypeInfo(const IID& interfaceId)
{
    const std::wstring module = GetModulePath();
    for (const wchar_t* resource : {L"\\1", L"\\2", L"\\3"})
    {
        ITypeLibPtr library;
        ITypeInfoPtr info;
        if (SUCCEEDED(LoadTypeLibEx((module + resource).c_str(), REGKIND_NONE, &library)) &&
            SUCCEEDED(library->GetTypeInfoOfGuid(interfaceId, &info)))
            return info;
    }
    return nullptr;
}
