#pragma once

#include <map>
#include <string>

#include "DeviceModel/parameters/NumericParameter.h"
#include "DeviceModel/parameters/VirtualMemory.h"

// The local variables of a method by their names. An unknown name is logged and gives null.
class ILocalVariableAccess
{
public:
    virtual ~ILocalVariableAccess() = default;
    virtual CParameterBase* GetParameter(const _bstr_t& name) const = 0;
    virtual CPrimitiveParameter* GetPrimitiveParameter(const _bstr_t& name) const = 0;
    virtual CPrimitiveParameter* GetNumericParameter(const _bstr_t& name) const = 0;
};

// Holds the local variables for one run. They are parameters, so that a page can show them as "%{name}".
class CMethodVariableVM : public CVirtualMemory, public ILocalVariableAccess
{
public:
    CMethodVariableVM(CBinaryBuffer* image, ICommonServices& commonServices, const _bstr_t& name,
                      bool online);

    // A new variable starts at 0. A name that is known gives its variable, which must have that type.
    CFloatParameter& DeclareFloat(CLiteral name);
    CInt32Parameter& DeclareInteger(CLiteral name);
    CUInt32Parameter& DeclareUnsigned(CLiteral name);

    void AddParameter(std::unique_ptr<CParameterBase> parameter) override;  // the first of a name holds

    using CVirtualMemory::GetNumericParameter;
    using CVirtualMemory::GetParameter;
    using CVirtualMemory::GetPrimitiveParameter;
    CParameterBase* GetParameter(const _bstr_t& name) const override;
    CPrimitiveParameter* GetPrimitiveParameter(const _bstr_t& name) const override;
    CPrimitiveParameter* GetNumericParameter(const _bstr_t& name) const override;

private:
    CNumericParameter& Declare(CLiteral name, EValueType type);
    const ParameterID* FindId(const _bstr_t& name) const;

    ICommonServices& m_commonServices;
    std::map<std::wstring, ParameterID, std::less<>> m_ids;
    std::vector<std::unique_ptr<CParameterBase>> m_refused;  // whoever has created them still uses them
};
