#pragma once

#include "DeviceModel/methods/BuiltInEmbedVarBase.h"
#include "DeviceModel/methods/BuiltInUIBase.h"

class CPrimitiveParameter;

// A page with the input control of a parameter, OK and Cancel.
class CBuiltInGetParameterValue : public CBuiltInUIBase
{
public:
    // A derived class fills the page itself.
    CBuiltInGetParameterValue(const _bstr_t& title, CPrimitiveParameter& parameter, bool derived);
    bool WaitsForAnswer() const override { return true; }

protected:
    void AddInput(CUILayoutXMLBuilder& layout, DWORD controlId, const _bstr_t& label);

    CPrimitiveParameter& m_parameter;
};

// The same with a prompt. The parameter takes the user's value, or refuses it and stays as it is.
class CBuiltInGetDevVarValue : public CBuiltInGetParameterValue, public CBuiltInEmbedVarBase
{
public:
    CBuiltInGetDevVarValue(const PageContext& context, const _bstr_t& prompt, const ShownParameters& ids,
                           CPrimitiveParameter& parameter);
    void Execute() override;
};

// A text with a button for each option. One that is spelt "cancel" cancels the method.
class CBuiltInSelectFromMenu : public CBuiltInUIBase, public CBuiltInEmbedVarBase
{
public:
    CBuiltInSelectFromMenu(const PageContext& context, const _bstr_t& prompt, const ShownParameters& ids,
                           const _bstr_t& options);
    bool WaitsForAnswer() const override { return true; }
    LONG GetSelection() const;  // from 1; 0 when the answer names no option

private:
    const std::vector<_bstr_t> m_options;
};
