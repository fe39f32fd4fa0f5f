#pragma once

#include <span>

#include "DtmSpecific/methods/TransducerProcedure.h"

// The user chooses one test value after the other, and each is sent at once. The last one stays.
class CSignalTest : public CTransducerProcedure
{
public:
    using CTransducerProcedure::CTransducerProcedure;

protected:
    enum class Choice
    {
        FixedValue,
        EnteredValue,
        Exit,
    };
    struct Option
    {
        Choice choice;
        float value;  // the fixed one
    };
    struct Signal
    {
        ParameterID item;
        Key warning;
        Key prompt;
        Key optionTexts;
        std::span<const Option> options;  // in the order of their texts
        Key inputPrompt;
        Key exitText;
    };

    [[noreturn]] void Test(const Signal& signal);
    virtual void SendSignal() = 0;

private:
    void Take(const Option& option, const Signal& signal);
};

// Forces the signal that drives the pneumatic output.
class CAOTB__METHOD__dmy_drive_sig_method : public CSignalTest
{
public:
    using CSignalTest::CSignalTest;

private:
    void WorkOnValve() override;
    void SendSignal() override;
    Key GetFailureText() const override { return L"dmy_drive_sig_aborted"; }
};

// Gives the set point in place of the control system.
class CAOTB__METHOD__dmy_input_sig_method : public CSignalTest
{
public:
    using CSignalTest::CSignalTest;

private:
    void WorkOnValve() override;
    void SendSignal() override { SendSetPoint(); }
    Key GetFailureText() const override { return L"dmy_input_sig_aborted"; }
};
