#pragma once

#include "online_ui/controls/ChoiceCollection.h"
#include "online_ui/controls/FdtControlBase.h"

// An enumeration as a drop-down list.
class CFdtComboBoxBase : public CFdtControlBase
{
public:
    void SetChoices(const CChoiceCollection& choices);  // after Create

protected:
    // The box grows in steps until it is this many times as wide as its longest caption.
    CFdtComboBoxBase(const ControlContext& context, double widthFactor, int widthStep)
        : CFdtControlBase(context), m_widthFactor(widthFactor), m_widthStep(widthStep)
    {
    }

    void CreateWindows() override;
    void ApplyControlData(IXMLDOMNode* data) override;
    MessageResult OnMessage(const WindowMessage& message) override;
    MessageResult OnReflected(const WindowMessage& message) override;
    bool KeepsUserInput() const override { return IsListOpen() || HasUnsentSelection(); }

    virtual bool KeepsChoicesWithoutNewOnes() const = 0;
    virtual void OnNotification(WORD code) = 0;  // CBN_…

    bool IsListOpen() const { return m_list != List::Closed; }
    bool HasUnsentSelection() const { return GetSelection() != m_settledIndex; }
    bool ShowsOtherValue() const { return !IsListOpen() && GetSelection() != m_valueIndex; }
    void ShowValue();
    void SendSelection();

private:
    enum class List
    {
        Closed,
        Open,
        Cancelled,  // and about to close
    };

    void OnListOpening();
    bool ReplaceChoices(const CChoiceCollection& choices);  // whether they differ
    bool FitWidth();                                        // whether it has grown
    int GetSelection() const { return static_cast<int>(Send(CB_GETCURSEL)); }
    void Select(int index);

    const double m_widthFactor;
    const int m_widthStep;
    CChoiceCollection m_choices;
    int m_valueIndex = NoChoice;    // of the DTM's value
    int m_settledIndex = NoChoice;  // the last one shown for the DTM or sent to it
    List m_list = List::Closed;
};

// Sends every change of the selection; of those in its open list, the one on which that closes.
class CFdtComboBoxControl : public CFdtComboBoxBase
{
public:
    explicit CFdtComboBoxControl(const ControlContext& context) : CFdtComboBoxBase(context, 1.3, 75) {}

    _bstr_t GetTypeName() const override { return L"FdtComboBoxControl"; }

protected:
    bool KeepsChoicesWithoutNewOnes() const override { return true; }
    void OnNotification(WORD code) override;
};

// Sends a selection when the user has settled on it. Its list can be read also when it is not writable.
class CFdtCustomComboBoxControl : public CFdtComboBoxBase
{
public:
    explicit CFdtCustomComboBoxControl(const ControlContext& context) : CFdtComboBoxBase(context, 1.15, 50) {}

    _bstr_t GetTypeName() const override { return L"FdtCustomComboBoxControl"; }
    void UpdateEditState() override;
    bool IsModified() const override { return CFdtControlBase::IsModified() || ShowsOtherValue(); }

protected:
    MessageResult OnMessage(const WindowMessage& message) override;
    MessageResult OnReflected(const WindowMessage& message) override;
    bool KeepsChoicesWithoutNewOnes() const override { return false; }
    void OnNotification(WORD code) override;

private:
    void Settle();
    LRESULT ChooseColours(const WindowMessage& message) const;

    bool m_looksWritable = true;
};
