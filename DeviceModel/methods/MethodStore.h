#pragma once

#include <map>
#include <memory>

#include "DeviceModel/parameters/Method.h"

class ICommonServices;

// The methods of the device by their ids. It is filled before any of them runs, and only read afterwards.
class CMethodStore
{
public:
    explicit CMethodStore(ICommonServices& commonServices) : m_commonServices(commonServices) {}
    virtual ~CMethodStore() = default;

    void AddMethod(DWORD id, std::unique_ptr<IMethod> method);  // its name becomes known to the name lookup
    IMethod* GetMethod(DWORD id) const;                         // an unknown id is logged and gives null

private:
    ICommonServices& m_commonServices;
    std::map<DWORD, std::unique_ptr<IMethod>> m_methods;
};
