#pragma once

#include "platform/com/Com.h"

class IContainerServices;

enum UserMessageType : long
{
    MessageExclamation = 0,
    MessageInformation = 1,
    MessageQuestion = 2,
    MessageStop = 3,
};

enum UserMessageButtons : long
{
    ButtonsAbortRetryIgnore = 0,
    ButtonsOk = 1,
    ButtonsOkCancel = 2,
    ButtonsRetryCancel = 3,
    ButtonsYesNo = 4,
    ButtonsYesNoCancel = 5,
};

// The button that is chosen at first.
enum UserMessageDefault : long
{
    DefaultAbort = 0,
    DefaultRetry = 1,
    DefaultIgnore = 2,
    DefaultOk = 3,
    DefaultCancel = 4,
    DefaultYes = 5,
    DefaultNo = 6,
};

// The button that was pressed. Its numbers are others than those above.
enum UserMessageAnswer : long
{
    AnswerNone = 0,
    AnswerAbort = 1,
    AnswerRetry = 2,
    AnswerIgnore = 3,
    AnswerOk = 4,
    AnswerCancel = 5,
    AnswerYes = 6,
    AnswerNo = 7,
};

// Shows messages through the frame application and waits until the user has answered. The numbers are those
// above; user interfaces pass them on unchecked.
class CUserDialog
{
public:
    explicit CUserDialog(IContainerServices& containerServices) : m_containerServices(containerServices) {}

    // The first has an OK button only; the second gives the answer and never throws.
    void ShowDialog(long type, const _bstr_t& title, const _bstr_t& text);
    long ShowDialog(long type, const _bstr_t& title, const _bstr_t& text, long buttons, long defaultButton);

private:
    _bstr_t Ask(long type, const _bstr_t& title, const _bstr_t& text, long buttons, long defaultButton);

    IContainerServices& m_containerServices;
};
