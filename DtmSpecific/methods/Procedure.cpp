#include "DtmSpecific/methods/Procedure.h"

#include "framework/foundation/DTMNotification.h"
#include "framework/foundation/LanguageSupport.h"

namespace
{
// Leaves the steps. The built-in has logged the cause, and the run ends normally.
struct TransferFailed
{
};
}  // namespace

void CProcedure::Perform()
{
    m_answer = &GetLocalVariables().DeclareInteger(L"select_flg");
    try
    {
        RunSteps();
    }
    catch (const TransferFailed&)
    {
        Warn(GetFailureText());
    }
    catch (const invalid_message_exception&)  // a list reads its value once more, and that can fail too
    {
        Warn(GetFailureText());
        throw;  // for the log
    }
}

// The page goes by itself, and says what may not be missed. So the frame application gets the text too.
void CProcedure::Warn(Key text)
{
    GetEnvironment().GetBaseLibraryInterfaces().GetDTMBase()->SignalError(GetLanguageText(text));
    ShowLast(text);
}

void CProcedure::ShowLast(Key text)
{
    try
    {
        Show(text);
    }
    catch (const cancel_exception&)
    {
    }
}

void CProcedure::Show(Key text)
{
    GetLibrary().DisplayMessage(GetLanguageText(text));
}

void CProcedure::CountDown(DWORD seconds, Key text)
{
    GetLibrary().DelayFor(seconds, GetLanguageText(text));
}

void CProcedure::Tell(Key text)
{
    GetLibrary().PutMessage(GetLanguageText(text));
}

void CProcedure::Confirm(Key text, const ShownParameters& items)
{
    GetLibrary().Acknowledge(GetLanguageText(text), items);
}

CProcedure::Answer CProcedure::Ask(Key question, Key options)
{
    GetLibrary().SelectFromMenu(GetLanguageText(question), {}, GetLanguageText(options), *m_answer);
    return static_cast<Answer>(static_cast<LONG>(*m_answer));
}

DWORD CProcedure::Choose(Key prompt, Key options, const ShownParameters& items)
{
    return GetLibrary().SelectFromList(GetLanguageText(prompt), items, GetLanguageText(options));
}

void CProcedure::AskForValue(Key prompt, ParameterID item)
{
    GetLibrary().GetDevVarValue(GetLanguageText(prompt), {}, item);
}

void CProcedure::EndWith(Key text)
{
    GetLibrary().MethodAbort(GetLanguageText(text));
}

void CProcedure::Read(ParameterID item)
{
    if (!TryRead(item)) EndWithFailure();
}

void CProcedure::Send(ParameterID item)
{
    if (!TrySend(item)) EndWithFailure();
}

void CProcedure::SendFloat(ParameterID item, float value)
{
    PutFloatValue(item, value);
    Send(item);
}

void CProcedure::SendUnsigned(ParameterID item, DWORD value)
{
    PutUnsignedValue(item, value);
    Send(item);
}

void CProcedure::EndWithFailure()
{
    throw TransferFailed();
}
