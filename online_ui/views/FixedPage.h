#pragma once

#include "framework/foundation/Guard.h"
#include "framework/foundation/ValueType.h"
#include "online_ui/controls/FdtControlBase.h"
#include "online_ui/views/ApplicationViewBase.h"
#include "platform/interfaces/FdtInterfaces.h"

// A page whose items stand in its dialog template, and which asks the DTM itself. It needs its controller
// before its window is made.
class CFixedPage : public CApplicationViewBase
{
public:
    // For the tables of the pages.
    using ControlMaker = std::unique_ptr<CFdtControlBase> (*)(const ControlContext& context);

    template <class Control>
    static std::unique_ptr<CFdtControlBase> Make(const ControlContext& context)
    {
        return std::make_unique<Control>(context);
    }

protected:
    CFixedPage(int dialogId, IParameterAccess* dtm) : CApplicationViewBase(dialogId), m_dtm(dtm) {}

    // The control shows the parameter in these two items, and is the page's from now on.
    CFdtControlBase& Attach(std::unique_ptr<CFdtControlBase> control, int iconItem, int inputItem,
                            ParameterID parameter);

    IParameterAccessPtr GetDtm() const { return m_dtm; }  // null without one

    // "otherwise" when the DTM does not have the item, or not as such a value.
    template <class Value>
    Value GetDtmItem(const wchar_t* name, Value otherwise) const
    {
        const auto convert = [&]
        {
            const _variant_t item = ReadDtmItem(name);
            return V_VT(&item) == VT_EMPTY ? otherwise : static_cast<Value>(item);
        };
        return GuardResult("CFixedPage::GetDtmItem", otherwise, convert);
    }

    // What a timer of the page does. It is an event, and none without an edit model.
    void RunAtTimer(const std::function<void()>& work) const;

    bool IsShowingBlockExecution() const { return GetDtmItem(L"IsShowingBlockExecution", false); }
    void RequestBlockSchedule(const wchar_t* requester) const;  // the answer is a notification

    _bstr_t GetText(const wchar_t* key) const;
    void ShowText(int item, const wchar_t* key) const;

    // What a DTMInfo notification says; it names only what has changed.
    struct DtmInfo
    {
        explicit DtmInfo(const _bstr_t& document);

        std::optional<bool> isOnline;
        bool hasUserLevel = false;
        bool hasNewLanguage = false;
    };

private:
    _variant_t ReadDtmItem(const wchar_t* name) const;

    const IParameterAccessPtr m_dtm;
};
