#include "DeviceModel/ui/UIServiceBase.h"

#include <stdexcept>

#include "DeviceModel/parameters/CommonServices.h"
#include "DeviceModel/parameters/Parameters.h"
#include "DeviceModel/services/AuditService.h"
#include "DeviceModel/ui/ValueTypes.h"
#include "framework/dtm/AuditTrailEvent.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/TextFormatter.h"

namespace
{
constexpr wchar_t PreEditContext[] = L"Error in ExecutePreEditActions()";

_bstr_t GetCommittedValue(const CPrimitiveParameter& parameter)
{
    const CWithoutEdit committed(*parameter.GetValueWrapper());
    return parameter.GetEngineeringValue();
}

// A number also in other digits: "0.5" is "0.50".
bool IsSameValue(const CPrimitiveParameter& parameter, const _bstr_t& typed, const _bstr_t& shown)
{
    if (CStringUtilities::Trim(typed) == CStringUtilities::Trim(shown)) return true;
    if (!IsEditableNumberType(parameter.GetValueType())) return false;
    try
    {
        return CConversions::to_double(typed) == CConversions::to_double(shown);
    }
    catch (const std::exception&)
    {
        return false;
    }
}
}  // namespace

CUIServiceBase::CUIServiceBase(const UIEnvironment& environment) : m_environment(environment)
{
    if (!environment.parameters) return;

    IVirtualMemory* const current = environment.parameters->GetCurrent();
    m_currentDescriptionBuilder = std::make_unique<CParameterDescriptionBuilder>(current);
    m_offlineDescriptionBuilder = std::make_unique<CParameterDescriptionBuilder>(&GetDataSet(OfflineDataSet));
    m_viewBuilder = std::make_unique<CViewBuilder>(current, m_currentDescriptionBuilder.get(),
                                                   m_offlineDescriptionBuilder.get(), environment.operations);
}

_bstr_t CUIServiceBase::GetViewData(DataSetId dataSet, const _bstr_t& listOfControls, bool useNameAsLabel)
{
    const CAutoLock lock(GetLock());
    const IViewBuilder* const builder = PrepareViewBuilder(dataSet, useNameAsLabel);
    return builder ? builder->GetViewData(listOfControls) : EmptyViewData;
}

_bstr_t CUIServiceBase::GetViewData(const IUserInformation& user, const _bstr_t& progId, DataSetId dataSet,
                                    long viewId)
{
    const _bstr_t layout = GetDefaultLayoutDescription(user, progId, dataSet, viewId);
    const CAutoLock lock(GetLock());
    const IViewBuilder* const builder = PrepareViewBuilder(dataSet, false);
    return builder ? builder->GetViewData(layout, viewId) : EmptyViewData;
}

_bstr_t CUIServiceBase::GetParameterDescription(DataSetId dataSet, ParameterID id, DescriptionKind* kind,
                                                bool useNameAsLabel)
{
    if (!kind)
    {
        LogError(L"Error in CUIServiceBase::GetParameterDescription - the pointer for ParameterType is NULL");
        return EmptyControlData;
    }

    *kind = DescriptionNotPrimitive;
    const CAutoLock lock(GetLock());
    const IParameterDescriptionBuilder* const builder = PrepareDescriptionBuilder(dataSet, useNameAsLabel);
    if (!builder) return EmptyControlData;
    if (const auto* const custom = dynamic_cast<const ICustomParameterDescriptionBuilder*>(builder))
        return custom->DescribeValue(id, *kind);

    LogError(L"Error in CUIServiceBase::GetParameterDescription - there is no custom parameter description "
             L"builder available");
    return EmptyControlData;
}

_bstr_t CUIServiceBase::GetCustomParameterDescription(DataSetId dataSet, ParameterID id, bool useNameAsLabel)
{
    const CAutoLock lock(GetLock());
    const IParameterDescriptionBuilder* const builder = PrepareDescriptionBuilder(dataSet, useNameAsLabel);
    return builder ? builder->GetParameterDescription(id, true) : EmptyControlData;
}

IViewBuilder* CUIServiceBase::PrepareViewBuilder(DataSetId dataSet, bool useNameAsLabel)
{
    if (!m_viewBuilder)
    {
        LogError(L"Error in CUIServiceBase::GetViewData - there is no view builder available");
        return nullptr;
    }
    if (m_currentDescriptionBuilder) m_currentDescriptionBuilder->SetUseNameAsLabel(useNameAsLabel);
    m_viewBuilder->SetParameterStore(&GetDataSet(dataSet));
    return m_viewBuilder.get();
}

IParameterDescriptionBuilder* CUIServiceBase::PrepareDescriptionBuilder(DataSetId dataSet,
                                                                        bool useNameAsLabel)
{
    if (!m_currentDescriptionBuilder)
    {
        LogError(L"Error in CUIServiceBase::GetParameterDescription - there is no parameter description "
                 L"builder available");
        return nullptr;
    }
    m_currentDescriptionBuilder->SetUseNameAsLabel(useNameAsLabel);
    m_currentDescriptionBuilder->SetParameterStore(&GetDataSet(dataSet));
    return m_currentDescriptionBuilder.get();
}

_bstr_t CUIServiceBase::SetEngineeringValue(DataSetId dataSet, ParameterID id, const _bstr_t& value)
{
    const CAutoLock lock(GetLock());
    try
    {
        return SetAndAudit(dataSet, id, value);
    }
    catch (const std::invalid_argument& error)
    {
        return ReportFailure(L"UISERVICE_NONEXISTENT_VIEW", error.what());
    }
    catch (...)
    {
        const CCurrentFailure failure("CUIServiceBase::SetEngineeringValue");
        return ReportFailure(L"UISERVICE_UNKNOWN_ERROR", failure.exception.Format(L"%m %d"));
    }
}

_bstr_t CUIServiceBase::SetAndAudit(DataSetId dataSet, ParameterID id, const _bstr_t& value)
{
    CParameterBase* const parameter = GetDataSet(dataSet).GetParameterUnchecked(id);
    if (!parameter)
        return ReportFailure(L"UISERVICE_NONEXISTENT_PARAM", FormatText(L"ParameterID: %d", {id}));

    const auto* const primitive = dynamic_cast<const CPrimitiveParameter*>(parameter);
    const _bstr_t committedValue = primitive ? GetCommittedValue(*primitive) : _bstr_t();
    // A refused number in the working copy never was the parameter's value.
    const bool wasRefused = primitive && primitive->HoldsRefusedValue();
    const _bstr_t oldValue = wasRefused ? committedValue : parameter->GetAuditValue();
    if (_bstr_t reason; !parameter->SetFromEngineeringValue(value, reason))
    {
        // What the device has is no edit, even if it could not be one.
        if (!primitive || !IsSameValue(*primitive, value, committedValue))
            return reason.length() ? reason : GetLanguageText(L"UISERVICE_UNKNOWN_FAIL");
        primitive->GetValueWrapper()->RevertValue();
        GetDataSet(dataSet).NotifyValueChanged(id);
    }

    if (m_environment.auditService)
    {
        CAuditTrailEvent event;
        event.InitVariableEvent(parameter->GetAuditName(), oldValue, parameter->GetAuditValue());
        constexpr bool UntilApplied = true;
        m_environment.auditService->LogAuditEvent(event.GetXML(), UntilApplied, id);
    }
    return L"";
}

_bstr_t CUIServiceBase::ReportFailure(const wchar_t* textKey, const _bstr_t& details) const
{
    const _bstr_t text = GetLanguageText(textKey);
    LogError(text, details);
    return text;
}

void CUIServiceBase::SetCustomParameterDescriptionBuilder(
    std::unique_ptr<IParameterDescriptionBuilder>&& builder)
{
    const CAutoLock lock(GetLock());
    if (!m_viewBuilder) return;
    m_currentDescriptionBuilder = std::move(builder);
    m_viewBuilder->SetCustomParameterDescriptionBuilder(m_currentDescriptionBuilder.get());
}

void CUIServiceBase::ExecutePreEditActions(DataSetId dataSet, const _bstr_t& layout, long viewId)
{
    const auto execute = [&] { ExecutePreEditActions(dataSet, SelectViewControls(layout, viewId)); };
    Guard("CUIServiceBase::ExecutePreEditActions", execute, PreEditContext);
}

void CUIServiceBase::ExecutePreEditActions(DataSetId dataSet, const _bstr_t& listOfControls)
{
    const auto execute = [&] { ExecutePreEditActions(dataSet, SelectListedControls(listOfControls)); };
    Guard("CUIServiceBase::ExecutePreEditActions", execute, PreEditContext);
}

void CUIServiceBase::ExecutePreEditActions(DataSetId dataSet, const std::vector<CUIElement>& controls)
{
    for (const CUIElement& control : controls)
    {
        const ParameterID id = CConversions::to_ulong(control.Get(L"tag"), 10);
        if (CPrimitiveParameter* const parameter = FindPrimitiveParameter(dataSet, id))
            parameter->ExecutePreEditAction();
    }
}

void CUIServiceBase::ExecutePostEditAction(DataSetId dataSet, ParameterID id)
{
    if (CPrimitiveParameter* const parameter = FindPrimitiveParameter(dataSet, id))
        parameter->ExecutePostEditAction();
}

void CUIServiceBase::SetCustomBuilderValue(DWORD ageLimit)
{
    const CAutoLock lock(GetLock());
    if (m_currentDescriptionBuilder) m_currentDescriptionBuilder->SetAgeLimit(ageLimit);
}

DWORD CUIServiceBase::GetAgeLimit() const
{
    const CAutoLock lock(GetLock());
    return m_currentDescriptionBuilder ? m_currentDescriptionBuilder->GetAgeLimit() : DefaultAgeLimit;
}

CCriticalSection& CUIServiceBase::GetLock() const
{
    return m_environment.parameters ? *m_environment.parameters->GetLock() : m_section;
}

IVirtualMemory& CUIServiceBase::GetDataSet(DataSetId dataSet) const
{
    if (!m_environment.parameters) _com_issue_error(E_POINTER);
    return *m_environment.parameters->Get(dataSet);
}

CPrimitiveParameter* CUIServiceBase::FindPrimitiveParameter(DataSetId dataSet, ParameterID id) const
{
    return dynamic_cast<CPrimitiveParameter*>(GetDataSet(dataSet).GetParameter(id));
}

void CUIServiceBase::LogError(const _bstr_t& message, const _bstr_t& details) const
{
    const ICommonServices* const services = m_environment.commonServices;
    if (services && services->GetLogger()) services->GetLogger()->Log(SeverityError, message, details);
}

void CUIServiceBase::DeleteBuilders()
{
    m_viewBuilder.reset();
    m_currentDescriptionBuilder.reset();
    m_offlineDescriptionBuilder.reset();
}
