#pragma once

#include "DtmSpecific/methods/DeviceMethod.h"

// A method that the user starts, and the words in which its steps are written. Texts are given by their
// language keys. A cancel ends it at the next page. No way out puts anything back: what was sent stays in the
// device.
class CProcedure : public CDeviceMethod
{
public:
    using CDeviceMethod::CDeviceMethod;

protected:
    using Key = const wchar_t*;

    enum class Answer : LONG
    {
        NoOption = 0,
        GoOn = 1,
        Stop = 2,
    };

    virtual void RunSteps() = 0;
    virtual Key GetFailureText() const = 0;

    // Pages. A text shows the value of its first item as "%{0}".
    void Show(Key text);                                                       // for three seconds
    void CountDown(DWORD seconds, Key text);                                   // for so long
    void Tell(Key text);                                                       // until OK
    void Confirm(Key text, const ShownParameters& items = {});                 // OK or Cancel
    Answer Ask(Key question, Key options);                                     // a button for each option
    DWORD Choose(Key prompt, Key options, const ShownParameters& items = {});  // from a list; counts from 0
    void AskForValue(Key prompt, ParameterID item);  // into the copy; a refused entry changes nothing

    // Last pages. To close one is no cancel: the procedure has ended.
    void ShowLast(Key text);              // for three seconds
    void Warn(Key text);                  // the same, and to the frame application
    [[noreturn]] void EndWith(Key text);  // until OK

    // The device. A transfer that fails ends the procedure with its failure text; the Try functions only
    // tell.
    void Read(ParameterID item);
    void Send(ParameterID item);
    void SendFloat(ParameterID item, float value);
    void SendUnsigned(ParameterID item, DWORD value);
    bool TryRead(ParameterID item) { return ReadValue(item) == BuiltInResult::Success; }
    bool TrySend(ParameterID item) { return SendValue(item) == BuiltInResult::Success; }
    [[noreturn]] void EndWithFailure();

private:
    void Perform() final;

    CInt32Parameter* m_answer = nullptr;  // lives for one run
};
