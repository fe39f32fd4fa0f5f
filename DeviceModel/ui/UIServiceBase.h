/*
 * Gathers what a UI service needs to answer requests about one data set at a time: the
 * environment, the branding, and the builders that write view data and parameter descriptions.
 * Requests name their data set by id, and the private Prepare methods point a builder at it first,
 * so what a builder was told for one request does not hold for the next. A derived class reaches
 * the data sets and the lock through the protected methods.
 */
#pragma once

#include "DeviceModel/ui/UIService.h"
#include "DeviceModel/ui/ViewBuilder.h"
#include "framework/foundation/AutoLock.h"

// All of a UI service but the source of its layouts.
class CUIServiceBase : public IUIService
{
public:
    CUIServiceBase(const CUIServiceBase&) = delete;
    CUIServiceBase& operator=(const CUIServiceBase&) = delete;

    _bstr_t GetViewData(DataSetId dataSet, const _bstr_t& listOfControls, bool useNameAsLabel) override;
    _bstr_t GetViewData(const IUserInformation& user, const _bstr_t& progId, DataSetId dataSet,
                        long viewId) override;
    _bstr_t GetParameterDescription(DataSetId dataSet, ParameterID id, DescriptionKind* kind,
                                    bool useNameAsLabel) override;
    _bstr_t GetCustomParameterDescription(DataSetId dataSet, ParameterID id, bool useNameAsLabel) override;
    _bstr_t SetEngineeringValue(DataSetId dataSet, ParameterID id, const _bstr_t& value) override;
    void
    SetCustomParameterDescriptionBuilder(std::unique_ptr<IParameterDescriptionBuilder>&& builder) override;
    void ExecutePreEditActions(DataSetId dataSet, const _bstr_t& layout, long viewId) override;
    void ExecutePreEditActions(DataSetId dataSet, const _bstr_t& listOfControls) override;
    void ExecutePostEditAction(DataSetId dataSet, ParameterID id) override;
    void SetBrandingManager(const CBrandingManager* branding) override { m_branding = branding; }
    void SetCustomBuilderValue(DWORD ageLimit) override;

    const UIEnvironment& GetEnvironment() const override { return m_environment; }
    const CBrandingManager* GetBrandingManager() const override { return m_branding; }
    DWORD GetAgeLimit() const override;

protected:
    explicit CUIServiceBase(const UIEnvironment& environment);

    CCriticalSection& GetLock() const;
    IVirtualMemory& GetDataSet(DataSetId dataSet) const;  // an unknown one throws
    CPrimitiveParameter* FindPrimitiveParameter(DataSetId dataSet, ParameterID id) const;
    void LogError(const _bstr_t& message, const _bstr_t& details = L"") const;
    void DeleteBuilders();  // every document is empty from then on

private:
    // Both make the builder ready for a request. Without one they log that and give null.
    IViewBuilder* PrepareViewBuilder(DataSetId dataSet, bool useNameAsLabel);
    // Null is a normal answer here as well, so the result must be tested before use.
    IParameterDescriptionBuilder* PrepareDescriptionBuilder(DataSetId dataSet, bool useNameAsLabel);
    _bstr_t SetAndAudit(DataSetId dataSet, ParameterID id, const _bstr_t& value);
    _bstr_t ReportFailure(const wchar_t* textKey, const _bstr_t& details = L"") const;
    void ExecutePreEditActions(DataSetId dataSet, const std::vector<CUIElement>& controls);

    const UIEnvironment m_environment;
    // Not owned: whoever sets it keeps it alive until another is set or the service is gone. It is
    // null until the first SetBrandingManager(), and GetBrandingManager() then gives null too.
    const CBrandingManager* m_branding = nullptr;
    std::unique_ptr<IParameterDescriptionBuilder> m_currentDescriptionBuilder;  // follows the requests
    std::unique_ptr<IParameterDescriptionBuilder> m_offlineDescriptionBuilder;
    // Declared after the description builders and so destroyed before them, as a CViewBuilder
    // holds its description builders by plain pointer.
    std::unique_ptr<IViewBuilder> m_viewBuilder;
    // Mutable, since GetLock() is const and yet gives out a lock that can be entered.
    mutable CCriticalSection m_section;  // where there are no data sets
};
