#include "DeviceModel/methods/MethodVariableVM.h"

#include "DeviceModel/parameters/CommonServices.h"
#include "DeviceModel/parameters/ParameterFactory.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/TextFormatter.h"

CMethodVariableVM::CMethodVariableVM(CBinaryBuffer* image, ICommonServices& commonServices,
                                     const _bstr_t& name, bool online)
    : CVirtualMemory(image, &commonServices, name, online), m_commonServices(commonServices)
{
}

CFloatParameter& CMethodVariableVM::DeclareFloat(CLiteral name)
{
    return dynamic_cast<CFloatParameter&>(Declare(name, EFloat));
}

CInt32Parameter& CMethodVariableVM::DeclareInteger(CLiteral name)
{
    return dynamic_cast<CInt32Parameter&>(Declare(name, EInt32));
}

CUInt32Parameter& CMethodVariableVM::DeclareUnsigned(CLiteral name)
{
    return dynamic_cast<CUInt32Parameter&>(Declare(name, EUInt32));
}

CNumericParameter& CMethodVariableVM::Declare(CLiteral name, EValueType type)
{
    if (const auto found = m_ids.find(name.Get()); found != m_ids.end())
        return dynamic_cast<CNumericParameter&>(*GetParameter(found->second));

    ParameterID id = 0;
    while (HasParameter(id)) ++id;
    return *CParameterFactory(this, nullptr).CreateNumericParameter(id, name, type);
}

void CMethodVariableVM::AddParameter(std::unique_ptr<CParameterBase> parameter)
{
    if (!parameter) return;
    if (m_ids.emplace(ToView(parameter->GetName()), parameter->GetId()).second)
        CVirtualMemory::AddParameter(std::move(parameter));
    else
        m_refused.push_back(std::move(parameter));
}

CParameterBase* CMethodVariableVM::GetParameter(const _bstr_t& name) const
{
    const ParameterID* const id = FindId(name);
    return id ? GetParameter(*id) : nullptr;
}

CPrimitiveParameter* CMethodVariableVM::GetPrimitiveParameter(const _bstr_t& name) const
{
    const ParameterID* const id = FindId(name);
    return id ? GetPrimitiveParameter(*id) : nullptr;
}

CPrimitiveParameter* CMethodVariableVM::GetNumericParameter(const _bstr_t& name) const
{
    const ParameterID* const id = FindId(name);
    return id ? GetNumericParameter(*id) : nullptr;
}

const ParameterID* CMethodVariableVM::FindId(const _bstr_t& name) const
{
    if (const auto found = m_ids.find(ToView(name)); found != m_ids.end()) return &found->second;

    m_commonServices.GetLogger()->Log(SeverityError, L"Access violation!",
                                      FormatText(L"Local variable %s does not exist", {name}));
    return nullptr;
}
