/*
 * Answers container requests from memory, so that a dialog returns at once instead of waiting for
 * a person. A test sets the answer with Press or directly before the code under test opens a
 * dialog, and collects the texts with TakeMessages afterwards. An answer serves later dialogs too
 * until it is replaced.
 */
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "framework/dtm/ContainerServices.h"

// Stands for a frame application without views or child DTMs. It keeps the messages of its dialogs and gives
// the answer that it was told to give.
class CFakeContainer : public IContainerServices
{
public:
    _bstr_t UserDialog(const _bstr_t& message) override
    {
        m_messages.emplace_back(static_cast<const char*>(message));
        return answer;
    }

    bool OpenActiveXControlRequest(const _bstr_t&) override { return false; }
    bool CloseActiveXRequest(const _bstr_t&, bool) override { return false; }
    bool LockDataSet() override { return true; }
    bool UnlockDataSet() override { return true; }
    IUnknownPtr GetDTMForSystemTag(const _bstr_t&) override { return nullptr; }
    bool ReleaseDTMForSystemTag(const _bstr_t&) override { return false; }
    bool IsProtocolRequired(const _bstr_t&, const _bstr_t&) override { return false; }
    void GetLinkedDTMs(const _bstr_t&, const _bstr_t&, std::vector<_bstr_t>&) override {}
    IFdtContainerPtr GetContainer() const override { return nullptr; }
    void GetChildren(const _bstr_t&, std::vector<_bstr_t>&) override {}
    void DeleteChild(const _bstr_t&, const _bstr_t&) override {}
    _bstr_t CreateChild(const _bstr_t&, const _bstr_t&) override { return {}; }

    void Press(const wchar_t* button)
    {
        // The button goes into the attribute unescaped, so it must hold no apostrophe or markup:
        // L"ok" gives resultMessage='ok'.
        answer = _bstr_t(L"<FDT><FDTUserMessage resultMessage='") + button + L"'/></FDT>";
    }
    // Empties the list as well, so each call returns just the messages since the one before.
    std::vector<std::string> TakeMessages() { return std::exchange(m_messages, {}); }

    _bstr_t answer;

private:
    std::vector<std::string> m_messages;
};
