/*
 * Plays the DTM for the edit model. Most calls are turned into a short text that Record appends to
 * the list, and the same text looks up whether the call shall fail or be refused. Tests set the
 * answers in public members beforehand and compare the list afterwards, usually through TakeCalls
 * or TakeDecisions of the bench. The fake also checks that the level of the user interface is told
 * anew before each answer that depends on it. Nothing is answered later by itself: notifications
 * come from the test.
 */
#pragma once

#include <gtest/gtest.h>

#include <deque>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "framework/foundation/Conversions.h"
#include "framework/foundation/EditSession.h"
#include "framework/foundation/UserMessage.h"
#include "framework/foundation/ValueType.h"
#include "platform/com/Object.h"
#include "platform/interfaces/FdtInterfaces.h"
#include "tests/support/Text.h"

// A DTM as its user interface sees it. It records what changes or asks anything, and answers as it is told.
class CFakeEditSession
    : public CComObject<IDTMBaseServices, IParameterAccess, IUserInteraction, IMethodInteraction>
{
public:
    // "request 2", "request 13 17", "set 17=1.5", "read 17", "write 17", "cancel reads", "item
    // PrintRequest=3", "ask <KEY>", "message <KEY>", "start NAME", "cancel method ADDRESS", "respond PAGE",
    // "close", "layout", "layout 5". The level of the user interface only when it changes.
    std::vector<std::string> calls;
    _bstr_t listedEdits;  // of the last request 2 or 3
    _bstr_t heldEdits;    // of the last request 27 that named any; it is not recorded
    // Whether the last hold request named any edit; heldEdits keeps the older text when it did
    // not.
    bool holdsEdits = false;
    std::set<std::string> askedItems;
    std::map<std::string, std::set<long>> waitingReads;  // by requester; none is ever answered

    std::function<void(const std::string& call)> onCall;  // what happens while the call pumps messages
    std::function<void()> onDescribed;      // once, before the caller has the values that it has asked for
    // Compared with the whole text, including a "NOT ONLINE: " in front: "layout" does not match
    // "layout 5".
    std::set<std::string> failing;          // calls that answer E_FAIL
    std::set<std::string> refused;          // calls that answer false, or an empty layout
    std::deque<UserMessageAnswer> answers;  // to the next questions; then Cancel
    std::pair<long, long> lastButtons;      // of a question, and the default among them
    // When false, the object denies having IUserInteraction, like a DTM that does not implement
    // it.
    bool hasUserInteraction = true;
    bool runsEditActions = false;
    _bstr_t refusal;  // of each value
    _bstr_t state = L"Online";
    // A root entry and the two pages that the bench knows as PageId and OtherPageId.
    _bstr_t layout = L"<Layout><Entry view='0' tag='RootItem'/><Entry view='5'/><Entry view='6'/></Layout>";
    _bstr_t viewData = L"<ViewData/>";
    std::map<long, _bstr_t> descriptions;  // of enumerations
    // Both checks are declined by default, so a test that opens the control does not have to play
    // an upload first.
    std::map<std::string, _variant_t> items = {
        {"IsIdentityCheckNeeded",     L"0"},
        {"IsConsistencyUploadNeeded", L"0"}
    };

    STDMETHODIMP CloseRequest(BSTR) override { return Record("close"); }
    // The key itself comes back in angle brackets, so the tests can compare keys instead of
    // translations.
    STDMETHODIMP GetText(BSTR key, BSTR* text) override { return Give(L"<" + _bstr_t(key) + L">", text); }
    STDMETHODIMP GetDTMInfo(BSTR* info) override { return Give(L"<DTMInfo state='" + state + L"'/>", info); }
    STDMETHODIMP GetItem(BSTR name, VARIANT* value) override
    {
        // Noted before the lookup, so that questions for unknown items are listed too.
        askedItems.insert(Text(name));
        // VariantCopy clears the target first, so the caller must pass an initialized VARIANT.
        return items.contains(Text(name)) ? VariantCopy(value, &items[Text(name)]) : E_INVALIDARG;
    }
    STDMETHODIMP SetItem(BSTR name, VARIANT value, VARIANT_BOOL* result) override
    {
        const std::string call = "item " + Text(name) + "=" + std::to_string(value.lVal);
        *result = VARIANT_TRUE;
        const bool isLevel = Text(name).ends_with("LevelUI");
        // Noted even when the level stays the same, since the rule is that it is told, not that it
        // changes.
        m_isLevelTold |= isLevel;
        // Telling the same level twice in a row is recorded once. Items with other names skip the
        // exchange, leave m_level alone and are recorded every time.
        return isLevel && std::exchange(m_level, call) == call ? S_OK : Record(call, result);
    }

    STDMETHODIMP GetLayoutDescription(BSTR, long mode, BSTR* text) override
    {
        ExpectLevel();
        Give(refused.contains("layout") ? L"<Layout/>" : layout, text);
        return Record(Mode(mode) + "layout");
    }
    STDMETHODIMP GetBlockLevelLayout(BSTR, long mode, long viewId, BSTR* text) override
    {
        ExpectLevel();
        const std::string call = "layout " + std::to_string(viewId);
        const _bstr_t page = L"<View id='" + CConversions::long_to_bstr(viewId) + L"'/>";
        // A refused page gives a layout without a View element, from which the controller creates
        // no view.
        Give(L"<Layout>" + (refused.contains(call) ? _bstr_t(L"") : page) + L"</Layout>", text);
        return Record(Mode(mode) + call);
    }
    STDMETHODIMP GetControlsData(long, BSTR, BSTR* text) override
    {
        // Not recorded as a call; it is only checked that the level was told just before.
        ExpectLevel();
        return Describe(viewData, text);
    }
    STDMETHODIMP GetParameterDescription(long, long id, long* kind, BSTR* text) override
    {
        // This answer does not need the level, but it uses up the one told, so the next call that
        // depends on it needs it again.
        m_isLevelTold = false;
        const bool isKnown = descriptions.contains(id);
        *kind = isKnown ? DescriptionEnumeration : DescriptionNotPrimitive;
        // A parameter without an entry in descriptions is answered with bare control data that
        // carries only its id.
        return Describe(isKnown ? descriptions[id]
                                : L"<ControlData tag='" + CConversions::long_to_bstr(id) + L"'/>",
                        text);
    }
    STDMETHODIMP SetEngineeringValue(long mode, long id, BSTR value, BSTR* text) override
    {
        // The same text answers every value. The call is recorded whether or not the value is
        // refused.
        Give(refusal, text);
        return Record(Mode(mode) + "set " + std::to_string(id) + "=" + Text(value));
    }
    STDMETHODIMP ReadWriteParameters(long mode, BSTR requester, long id, VARIANT_BOOL,
                                     VARIANT_BOOL* result) override
    {
        // Kept even if the read fails or is refused. The set holds an id once, while the list of
        // calls shows every repetition.
        waitingReads[Text(requester)].insert(id);
        return Record(Mode(mode) + "read " + std::to_string(id), result);
    }
    STDMETHODIMP QueueParameterWrite(long mode, BSTR, long id, VARIANT_BOOL, VARIANT_BOOL* result) override
    {
        return Record(Mode(mode) + "write " + std::to_string(id), result);
    }
    STDMETHODIMP CancelParameterReads(BSTR requester, VARIANT_BOOL, VARIANT_BOOL* result) override
    {
        // Drops the reads of this requester alone; those of others go on waiting.
        waitingReads.erase(Text(requester));
        return Record("cancel reads", result);
    }
    STDMETHODIMP ManageEditSession(long mode, long type, BSTR data, VARIANT_BOOL* result) override
    {
        // Hold requests return before Record, so they neither appear in the calls nor trigger
        // onCall.
        if (type == static_cast<long>(EditSessionRequestType::Hold))
        {
            holdsEdits = Text(data).find("tag=") != std::string::npos;
            if (holdsEdits) heldEdits = data;
            return S_OK;
        }
        const bool isPreEdit = type == static_cast<long>(EditSessionRequestType::PreEditAction);
        const bool isPostEdit = type == static_cast<long>(EditSessionRequestType::PostEditAction);
        const bool endsEdits = type == static_cast<long>(EditSessionRequestType::Apply) ||
                               type == static_cast<long>(EditSessionRequestType::Cancel);
        if (isPreEdit) ExpectLevel();
        // The edits are kept apart from the text of the call, so a test can compare plainly with
        // "request 2" and look at the list separately.
        if (endsEdits) listedEdits = data;
        // Other data follows the number: type 13 with the data "17" becomes "request 13 17".
        const std::string text = isPreEdit || endsEdits || !SysStringLen(data) ? "" : " " + Text(data);
        const HRESULT outcome = Record(Mode(mode) + "request " + std::to_string(type) + text, result);
        // Must come after Record, which sets the result to true for a call that is not refused.
        if ((isPreEdit || isPostEdit) && !runsEditActions) *result = VARIANT_FALSE;
        return outcome;
    }

    STDMETHODIMP ShowMessage(long, BSTR, BSTR text) override { return Record("message " + Text(text)); }
    STDMETHODIMP AskUser(long, BSTR, BSTR text, long buttons, long defaultButton, long* answer) override
    {
        lastButtons = {buttons, defaultButton};
        *answer = answers.empty() ? AnswerCancel : answers.front();
        // Each question uses up one answer, so several questions in a row can be answered
        // differently.
        if (!answers.empty()) answers.pop_front();
        return Record("ask " + Text(text));
    }

    STDMETHODIMP StartMethod(BSTR, BSTR name, VARIANT_BOOL* result) override
    {
        return Record("start " + Text(name), result);
    }
    STDMETHODIMP CancelMethod(BSTR address, VARIANT_BOOL* result) override
    {
        return Record("cancel method " + Text(address), result);
    }
    STDMETHODIMP SetMethodResponse(BSTR page, VARIANT_BOOL* result) override
    {
        return Record("respond " + Text(page), result);
    }

    // From here on the functions answer E_NOTIMPL and leave nothing in the calls.
    STDMETHODIMP LockDataSet(VARIANT_BOOL*) override { return E_NOTIMPL; }
    STDMETHODIMP UnlockDataSet(VARIANT_BOOL*) override { return E_NOTIMPL; }
    STDMETHODIMP GetVersionInfo(BSTR*) override { return E_NOTIMPL; }
    STDMETHODIMP RegisterActiveXControl(BSTR, BSTR, IUnknown*, VARIANT_BOOL, VARIANT_BOOL*) override
    {
        return E_NOTIMPL;
    }
    STDMETHODIMP UnregisterActiveXControl(BSTR, VARIANT_BOOL, VARIANT_BOOL*) override { return E_NOTIMPL; }
    STDMETHODIMP GetViewData(BSTR, long, long, BSTR*) override { return E_NOTIMPL; }
    STDMETHODIMP CancelParameterWrites(BSTR, VARIANT_BOOL, VARIANT_BOOL*) override { return E_NOTIMPL; }
    STDMETHODIMP ExecuteFunctionCall(BSTR, long*) override { return E_NOTIMPL; }

protected:
    void* FindInterface(REFIID id) override
    {
        return id == __uuidof(IUserInteraction) && !hasUserInteraction ? nullptr
                                                                       : CComObject::FindInterface(id);
    }

private:
    // Another control may have changed it since the last call.
    void ExpectLevel() { EXPECT_TRUE(std::exchange(m_isLevelTold, false)) << "The answer depends on it"; }

    std::string m_level;
    // Set by SetItem and used up by the next check, so telling the level once covers a single
    // answer. A miss marks the test as failed but lets the call go on.
    bool m_isLevelTold = false;

    // The prefix makes a call in another mode differ from every expected text, and TakeDecisions
    // keeps such calls because it also accepts "NOT".
    static std::string Mode(long mode) { return mode == UIModeOnline ? "" : "NOT ONLINE: "; }

    // Hands out a new copy, which the caller has to free.
    static HRESULT Give(const _bstr_t& text, BSTR* result)
    {
        *result = text.copy();
        return S_OK;
    }

    HRESULT Describe(const _bstr_t& values, BSTR* result)
    {
        Give(values, result);
        // The handler is taken out before it runs, so it runs once and may itself set the next
        // one.
        if (const auto handler = std::exchange(onDescribed, nullptr)) handler();
        return S_OK;
    }

    HRESULT Record(const std::string& call, VARIANT_BOOL* result = nullptr)
    {
        calls.push_back(call);
        if (result) *result = refused.contains(call) ? VARIANT_FALSE : VARIANT_TRUE;
        // Runs on a copy, so a handler may replace onCall while it is running. It comes after the
        // recording and before the look at failing, so it sees its own call in the list and can
        // still make it fail.
        if (const auto handler = onCall) handler(call);
        return failing.contains(call) ? E_FAIL : S_OK;
    }
};
