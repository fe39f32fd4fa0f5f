#pragma once

#include <string_view>

#include "DeviceModel/methods/BuiltInBase.h"

class CMethodEnvironment;
class ILocalVariableAccess;

// What the library gives each of its pages.
struct PageContext
{
    _bstr_t title;  // a language key
    const CMethodEnvironment& environment;
    const ILocalVariableAccess* localVariables;  // or null
};

// Puts values into a text: "%{0}" is the first of the shown parameters as the online data set has it, without
// an open edit, "%{name}" a local variable. A format between "%" and "{" is read over.
class CBuiltInEmbedVarBase
{
public:
    enum ValueSource
    {
        AsStored,
        ReadFirst,
    };

    CBuiltInEmbedVarBase(const PageContext& context, const ShownParameters& ids,
                         ValueSource source = AsStored)
        : m_environment(context.environment), m_localVariables(context.localVariables), m_ids(ids),
          m_source(source)
    {
    }
    virtual ~CBuiltInEmbedVarBase() = default;

    _bstr_t ExpandMessage(const _bstr_t& text) const;  // throws invalid_message_exception

protected:
    _bstr_t GetPageText(const _bstr_t& text) const;  // expanded, and without a line feed in front

private:
    _bstr_t Resolve(std::wstring_view reference) const;
    _bstr_t GetParameterText(ParameterID id) const;

    const CMethodEnvironment& m_environment;
    const ILocalVariableAccess* const m_localVariables;
    const ShownParameters m_ids;
    const ValueSource m_source;
};
