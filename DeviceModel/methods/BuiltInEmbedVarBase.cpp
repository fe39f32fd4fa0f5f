#include "DeviceModel/methods/BuiltInEmbedVarBase.h"

#include "DeviceModel/methods/BuiltInUIBase.h"
#include "DeviceModel/methods/MethodEnvironment.h"
#include "DeviceModel/methods/MethodVariableVM.h"
#include "DeviceModel/parameters/EnumParameter.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/StringUtilities.h"

namespace
{
bool IsNumber(std::wstring_view text)
{
    return !text.empty() && text.find_first_not_of(L"0123456789") == text.npos;
}
}  // namespace

_bstr_t CBuiltInEmbedVarBase::ExpandMessage(const _bstr_t& text) const
{
    std::wstring expanded;
    std::wstring_view rest = ToView(text);
    for (;;)
    {
        const size_t open = rest.find(L'{', rest.find(L'%'));
        const size_t close = rest.find(L'}', open);
        if (close == rest.npos) break;

        const size_t percent = rest.rfind(L'%', open);  // those before it are plain text
        expanded += rest.substr(0, percent);
        expanded += ToView(Resolve(rest.substr(open + 1, close - open - 1)));
        rest.remove_prefix(close + 1);
    }
    return ToBstr(expanded.append(rest));
}

_bstr_t CBuiltInEmbedVarBase::GetPageText(const _bstr_t& text) const
{
    return CBuiltInUIBase::StripLeadingLineFeed(ExpandMessage(text));
}

_bstr_t CBuiltInEmbedVarBase::Resolve(std::wstring_view reference) const
{
    if (!IsNumber(reference))
    {
        const CParameterBase* const variable =
            m_localVariables ? m_localVariables->GetParameter(ToBstr(reference)) : nullptr;
        if (!variable) throw invalid_message_exception();
        return variable->GetEngineeringValue();
    }
    try
    {
        return GetParameterText(m_ids.at(CConversions::to_uint(ToBstr(reference), 10)));
    }
    catch (...)  // store and communication have logged what they know
    {
        throw invalid_message_exception();
    }
}

_bstr_t CBuiltInEmbedVarBase::GetParameterText(ParameterID id) const
{
    const IParameters& registry = m_environment.GetParameters();
    const CScopedDataSet scope(registry, OnlineDataSet);
    if (m_source == ReadFirst) m_environment.GetCommunicationService().ReadParameter(id);

    const CAutoLock lock(*registry.GetLock());
    const CPrimitiveParameter* const parameter = registry.GetCurrent()->GetPrimitiveParameter(id);
    const CWithoutEdit committed(*parameter->GetValueWrapper());
    if (const auto* const choice = dynamic_cast<const CEnumParameter*>(parameter))
        return GetLanguageText(choice->GetCurrentDescription());
    return parameter->GetEngineeringValue();
}
