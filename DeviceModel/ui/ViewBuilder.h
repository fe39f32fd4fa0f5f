#pragma once

#include <optional>
#include <vector>

#include "DeviceModel/ui/ParameterDescriptionBuilder.h"
#include "DeviceModel/ui/UIElement.h"

constexpr wchar_t EmptyViewData[] = L"<ViewData />";

// Writes ViewData: one ControlData for each control, whose tag is the id of a parameter or the name of a
// method. After any failure, which is logged, the whole answer is empty. The caller holds the lock of the
// store.
class IViewBuilder
{
public:
    virtual ~IViewBuilder() = default;
    virtual _bstr_t GetViewData(const _bstr_t& listOfControls) const = 0;
    virtual _bstr_t GetViewData(const _bstr_t& layout, long viewId) const = 0;
    virtual void SetParameterStore(IVirtualMemory* store) = 0;
    virtual void SetCustomParameterDescriptionBuilder(IParameterDescriptionBuilder* builder) = 0;
};

class CViewBuilder : public IViewBuilder
{
public:
    // The builders stay their caller's. Without operations, controls of methods are left out.
    CViewBuilder(IVirtualMemory* store, IParameterDescriptionBuilder* currentDescriptionBuilder,
                 IParameterDescriptionBuilder* offlineDescriptionBuilder, IOperations* operations);

    _bstr_t GetViewData(const _bstr_t& listOfControls) const override;
    _bstr_t GetViewData(const _bstr_t& layout, long viewId) const override;
    void SetParameterStore(IVirtualMemory* store) override;
    void SetCustomParameterDescriptionBuilder(IParameterDescriptionBuilder* builder) override
    {
        m_currentDescriptionBuilder = builder;
    }

private:
    void AppendControlData(const CUIElement& viewData, const _bstr_t& tag,
                           const IParameterDescriptionBuilder* builder, bool enabled) const;
    void AppendMethodData(const CUIElement& viewData, const _bstr_t& name) const;
    bool HasPreEditAction(const _bstr_t& tag) const;

    IVirtualMemory* m_store = nullptr;
    IParameterDescriptionBuilder* m_currentDescriptionBuilder;
    IParameterDescriptionBuilder* const m_offlineDescriptionBuilder;
    IOperations* const m_operations;
};

// The controls that a request is about, but for those without a tag, which only decorate. A view that the
// layout does not hold has none.
std::vector<CUIElement> SelectListedControls(const _bstr_t& listOfControls);
std::vector<CUIElement> SelectViewControls(const _bstr_t& layout, long viewId);

std::optional<ParameterID> ToParameterId(const _bstr_t& tag);  // of a control; none when it is no number
