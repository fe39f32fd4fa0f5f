#pragma once

#include "DeviceModel/methods/BuiltInEmbedVarBase.h"
#include "DeviceModel/methods/BuiltInUIBase.h"

class CMethodDialog;

// A text with OK.
class CBuiltInPutMessage : public CBuiltInUIBase, public CBuiltInEmbedVarBase
{
public:
    CBuiltInPutMessage(const PageContext& context, const _bstr_t& text, const ShownParameters& ids);
    bool WaitsForAnswer() const override { return true; }
};

// A text with OK and Cancel.
class CBuiltInAcknowledge : public CBuiltInUIBase, public CBuiltInEmbedVarBase
{
public:
    CBuiltInAcknowledge(const PageContext& context, const _bstr_t& text, const ShownParameters& ids);
    bool WaitsForAnswer() const override { return true; }
};

// A text that stands for three seconds.
class CBuiltInDisplayMessage : public CBuiltInUIBase, public CBuiltInEmbedVarBase
{
public:
    CBuiltInDisplayMessage(const PageContext& context, CMethodDialog& dialog, const _bstr_t& text,
                           const ShownParameters& ids);
    bool WaitsForAnswer() const override { return false; }
    void Execute() override;

private:
    CMethodDialog& m_dialog;
};

// A text with the seconds that remain, and Cancel. The page goes out again each second, with the values of
// that moment. It takes no answer: Cancel is to end the method also between two countdowns.
class CBuiltInDelayFor : public CBuiltInUIBase, public CBuiltInEmbedVarBase
{
public:
    CBuiltInDelayFor(const PageContext& context, CMethodDialog& dialog, DWORD seconds, const _bstr_t& text,
                     const ShownParameters& ids);
    bool WaitsForAnswer() const override { return false; }
    void Execute() override;

private:
    _bstr_t GetCountdownText(DWORD remainingSeconds) const;

    CMethodDialog& m_dialog;
    const DWORD m_seconds;
    const _bstr_t m_text;
    _bstr_t m_expandedText;  // the last that could be expanded
};

// A list to choose from, with OK and Cancel.
class CBuiltInSelectFromList : public CBuiltInUIBase, public CBuiltInEmbedVarBase
{
public:
    CBuiltInSelectFromList(const PageContext& context, const _bstr_t& prompt, const ShownParameters& ids,
                           const _bstr_t& options);
    bool WaitsForAnswer() const override { return true; }
    DWORD GetSelection() const;  // from 0; throws for an answer without a number
};
