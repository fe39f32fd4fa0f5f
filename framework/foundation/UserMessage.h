#pragma once

// The numbers of a message to the user, as the DTM and its user interfaces pass them.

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
