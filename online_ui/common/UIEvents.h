#pragma once

#include "online_ui/common/Choice.h"

#include <functional>
#include <optional>

// What the user has done. Whoever has seen it makes the event (C…Impl) on the stack, fires it at the
// controller and then reads the outcome from it:
//
//     CTextDataSetEventImpl event({.viewId = 3, .controlId = 20001, .tag = tag}, text, true);
//     controller.FireEvent(event);
//     if (event.IsRejected()) Show(event.GetErrorText());

enum class UIEventKind
{
    TextDataSet = 2,
    Action = 3,
    StatusArea = 4,
    ViewRequest = 5,
    ComboBoxSet = 7,
    BitEnumSet = 9,
    ViewActivated = 10,
    GenericSet = 11,
    OptionSet = 13,
    ViewChanging = 14,
    Timer = 15,
    Click = 16,
    InputLost = 17,
};

class IUIEventCallback;

class CUIEventBase
{
public:
    virtual ~CUIEventBase() = default;

    virtual UIEventKind GetKind() const = 0;
    virtual bool Accept(IUIEventCallback& callback) = 0;  // calls the handler of its kind

    // Of the action, the pane or the view; for a value the view that shows it, for a change the view to come.
    long GetId() const { return m_id; }

    void SetRejected(const _bstr_t& reason) { m_rejection = reason; }
    bool IsRejected() const { return m_rejection.has_value(); }
    _bstr_t GetErrorText() const { return m_rejection.value_or(_bstr_t()); }

protected:
    explicit CUIEventBase(long id) : m_id(id) {}

private:
    long m_id;
    std::optional<_bstr_t> m_rejection;
};

// The control in which a value has been set.
struct EventSource
{
    long viewId = 0;
    long controlId = 0;
    _bstr_t tag;                 // the parameter's id in decimal, or a variable of a method
    bool isDirectWrite = false;  // applied at once instead of waiting for Apply
};

class CSetEvent : public CUIEventBase
{
public:
    long GetSecondId() const { return m_source.controlId; }
    _bstr_t GetTag() const { return m_source.tag; }
    bool IsDirectWrite() const { return m_source.isDirectWrite; }

    // Names the open edit that the DTM has for the value now, also when this one was refused; empty: none.
    // Without it nothing has changed there.
    void SetOpenEdit(const _bstr_t& edit) { m_openEdit = edit; }
    const std::optional<_bstr_t>& GetOpenEdit() const { return m_openEdit; }

protected:
    explicit CSetEvent(const EventSource& source) : CUIEventBase(source.viewId), m_source(source) {}

private:
    EventSource m_source;
    std::optional<_bstr_t> m_openEdit;
};

class CTextDataSetEvent : public CSetEvent
{
public:
    CTextDataSetEvent(const EventSource& source, const _bstr_t& text, bool isValid)
        : CSetEvent(source), m_text(text), m_isValid(isValid)
    {
    }

    _bstr_t GetValueText() const { return m_text; }
    bool IsValid() const { return m_isValid; }  // as far as the control can tell

private:
    _bstr_t m_text;
    bool m_isValid;
};

// A value as text, from a control in which it is not typed.
class CGenericSetEvent : public CTextDataSetEvent
{
public:
    using CTextDataSetEvent::CTextDataSetEvent;
};

class CBitEnumSetEvent : public CSetEvent
{
public:
    CBitEnumSetEvent(const EventSource& source, unsigned long bits, bool isValid)
        : CSetEvent(source), m_bits(bits), m_isValid(isValid)
    {
    }

    unsigned long GetValue() const { return m_bits; }
    bool IsValid() const { return m_isValid; }

private:
    unsigned long m_bits;
    bool m_isValid;
};

class COptionSetEvent : public CSetEvent
{
public:
    COptionSetEvent(const EventSource& source, const CChoice& choice) : CSetEvent(source), m_choice(choice) {}

    CChoice GetChoice() const { return m_choice; }

private:
    CChoice m_choice;
};

class CComboBoxSetEvent : public COptionSetEvent
{
public:
    CComboBoxSetEvent(const EventSource& source, const CChoice& choice, int index)
        : COptionSetEvent(source, choice), m_index(index)
    {
    }

    int GetIndex() const { return m_index; }

private:
    int m_index;
};

// A field has been hidden or locked over a refused text, and an earlier keystroke is still open below.
class CInputLostEvent : public CUIEventBase
{
public:
    CInputLostEvent(const EventSource& source, const _bstr_t& openEdit)
        : CUIEventBase(source.viewId), m_tag(source.tag), m_openEdit(openEdit)
    {
    }

    _bstr_t GetTag() const { return m_tag; }
    _bstr_t GetOpenEdit() const { return m_openEdit; }

private:
    _bstr_t m_tag;
    _bstr_t m_openEdit;
};

// What a button is after the click.
enum ButtonState : long
{
    ButtonPressed = 0,
    ButtonReleased = 1,
    ButtonPlain = 2,  // no toggle
};

constexpr long NoActionId = -1;

class CActionEvent : public CUIEventBase
{
public:
    explicit CActionEvent(long actionId) : CUIEventBase(actionId) {}

    ButtonState GetState() const { return m_state; }
    void SetState(ButtonState state) { m_state = state; }
    _bstr_t GetText() const { return m_text; }
    void SetText(const _bstr_t& text) { m_text = text; }

private:
    ButtonState m_state = ButtonPlain;
    _bstr_t m_text;
};

class CStatusAreaEvent : public CUIEventBase
{
public:
    explicit CStatusAreaEvent(long id) : CUIEventBase(id) {}

    long GetState() const { return m_state; }
    void SetState(long state) { m_state = state; }

private:
    long m_state = 0;
};

// A view is to be shown that does not exist.
class CViewRequestEvent : public CUIEventBase
{
public:
    explicit CViewRequestEvent(long viewId) : CUIEventBase(viewId) {}
};

class CViewActivatedEvent : public CUIEventBase
{
public:
    explicit CViewActivatedEvent(long viewId) : CUIEventBase(viewId) {}
};

class CViewChangingEvent : public CUIEventBase
{
public:
    CViewChangingEvent(long currentViewId, long targetViewId)
        : CUIEventBase(targetViewId), m_currentViewId(currentViewId)
    {
    }

    long GetSecondId() const { return m_currentViewId; }
    bool IsChangeAllowed() const { return m_isAllowed; }
    void SetChangeAllowed(bool allowed) { m_isAllowed = allowed; }

private:
    long m_currentViewId;
    bool m_isAllowed = true;
};

// Work that calls the DTM and is no input. As an event it keeps the control alive, and notifications wait.
class CWorkEvent : public CUIEventBase
{
public:
    explicit CWorkEvent(std::function<void()> work) : CUIEventBase(0), m_work(std::move(work)) {}

    void Run() const { m_work(); }

private:
    const std::function<void()> m_work;
};

// Each handler answers whether it has handled the event.
class IUIEventCallback
{
public:
    virtual ~IUIEventCallback() = default;

    virtual bool OnActionEvent(CActionEvent&) { return false; }
    virtual bool OnViewActivatedEvent(CViewActivatedEvent&) { return false; }
    virtual bool OnViewRequestEvent(CViewRequestEvent&) { return false; }
    virtual bool OnBitEnumSetEvent(CBitEnumSetEvent&) { return false; }
    virtual bool OnComboBoxSetEvent(CComboBoxSetEvent&) { return false; }
    virtual bool OnTextDataSetEvent(CTextDataSetEvent&) { return false; }
    virtual bool OnGenericSetEvent(CGenericSetEvent&) { return false; }
    virtual bool OnOptionSetEvent(COptionSetEvent&) { return false; }
    virtual bool OnStatusAreaEvent(CStatusAreaEvent&) { return false; }
    virtual bool OnViewChangingEvent(CViewChangingEvent&) { return false; }
    virtual bool OnWorkEvent(CWorkEvent&) { return false; }
    virtual bool OnInputLostEvent(CInputLostEvent&) { return false; }
};

template <class Event, UIEventKind Kind, bool (IUIEventCallback::*Handler)(Event&)>
class CEventImpl final : public Event
{
public:
    using Event::Event;

    UIEventKind GetKind() const override { return Kind; }
    bool Accept(IUIEventCallback& callback) override { return (callback.*Handler)(*this); }
};

// clang-format off
using CTextDataSetEventImpl   = CEventImpl<CTextDataSetEvent,   UIEventKind::TextDataSet,   &IUIEventCallback::OnTextDataSetEvent>;
using CActionEventImpl        = CEventImpl<CActionEvent,        UIEventKind::Action,        &IUIEventCallback::OnActionEvent>;
using CStatusAreaEventImpl    = CEventImpl<CStatusAreaEvent,    UIEventKind::StatusArea,    &IUIEventCallback::OnStatusAreaEvent>;
using CViewRequestEventImpl   = CEventImpl<CViewRequestEvent,   UIEventKind::ViewRequest,   &IUIEventCallback::OnViewRequestEvent>;
using CComboBoxSetEventImpl   = CEventImpl<CComboBoxSetEvent,   UIEventKind::ComboBoxSet,   &IUIEventCallback::OnComboBoxSetEvent>;
using CBitEnumSetEventImpl    = CEventImpl<CBitEnumSetEvent,    UIEventKind::BitEnumSet,    &IUIEventCallback::OnBitEnumSetEvent>;
using CViewActivatedEventImpl = CEventImpl<CViewActivatedEvent, UIEventKind::ViewActivated, &IUIEventCallback::OnViewActivatedEvent>;
using CGenericSetEventImpl    = CEventImpl<CGenericSetEvent,    UIEventKind::GenericSet,    &IUIEventCallback::OnGenericSetEvent>;
using COptionSetEventImpl     = CEventImpl<COptionSetEvent,     UIEventKind::OptionSet,     &IUIEventCallback::OnOptionSetEvent>;
using CViewChangingEventImpl  = CEventImpl<CViewChangingEvent,  UIEventKind::ViewChanging,  &IUIEventCallback::OnViewChangingEvent>;
using CTimerEventImpl         = CEventImpl<CWorkEvent,          UIEventKind::Timer,         &IUIEventCallback::OnWorkEvent>;
using CClickEventImpl         = CEventImpl<CWorkEvent,          UIEventKind::Click,         &IUIEventCallback::OnWorkEvent>;
using CInputLostEventImpl     = CEventImpl<CInputLostEvent,     UIEventKind::InputLost,     &IUIEventCallback::OnInputLostEvent>;
// clang-format on
