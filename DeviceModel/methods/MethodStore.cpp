#include "DeviceModel/methods/MethodStore.h"

#include "DeviceModel/parameters/CommonServices.h"
#include "framework/foundation/TextFormatter.h"

void CMethodStore::AddMethod(DWORD id, std::unique_ptr<IMethod> method)
{
    if (m_methods.contains(id))
        m_commonServices.GetLogger()->Log(
            SeverityError, L"Access violation!",
            FormatText(L"There is already a method with id %d ! The old one was overwritten.", {id}));

    const _bstr_t name = method->GetName();
    m_methods[id] = std::move(method);
    m_commonServices.GetNameLookup()->AddName(id, name);
}

IMethod* CMethodStore::GetMethod(DWORD id) const
{
    if (const auto found = m_methods.find(id); found != m_methods.end()) return found->second.get();

    m_commonServices.GetLogger()->Log(SeverityError, L"Access violation!",
                                      FormatText(L"Method with id %d does not exist", {id}));
    return nullptr;
}
