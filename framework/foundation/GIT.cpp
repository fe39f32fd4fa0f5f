#include "framework/foundation/GIT.h"

#include "framework/foundation/BaseException.h"
#include "framework/foundation/ProcessObjects.h"

CGIT& CGIT::GetInstance()
{
    return GetGIT();
}

IGlobalInterfaceTable* CGIT::GetTable()
{
    const CAutoLock lock(m_section);
    if (!m_table) m_table.CreateInstance(CLSID_StdGlobalInterfaceTable);
    if (!m_table) throw _com_error(E_POINTER);
    return m_table;
}

DWORD CGIT::RegisterInterface(IUnknown* object, const IID& interfaceId)
{
    DWORD cookie = 0;
    if (FAILED(GetTable()->RegisterInterfaceInGlobal(object, interfaceId, &cookie)))
        throw CBaseException("CGIT::RegisterInterface", ErrorInterfaceNotRegistered);
    return cookie;
}

IUnknownPtr CGIT::GetInterface(DWORD cookie, const IID& interfaceId)
{
    IUnknownPtr object;
    if (cookie) GetTable()->GetInterfaceFromGlobal(cookie, interfaceId, reinterpret_cast<void**>(&object));
    return object;
}

void CGIT::RevokeInterface(DWORD cookie)
{
    IGlobalInterfaceTablePtr table;
    {
        const CAutoLock lock(m_section);
        table = m_table;
    }
    if (table && cookie) table->RevokeInterfaceFromGlobal(cookie);  // unlocked: this may be an object's end
}
