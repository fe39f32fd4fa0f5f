#pragma once

#include <string>
#include <utility>
#include <vector>

#include "framework/dtm/ContainerServices.h"

// Stands for the dialogs of the frame application: keeps the messages and gives the answer that it was told
// to give.
class CFakeContainer : public IContainerServices
{
public:
    _bstr_t UserDialog(const _bstr_t& message) override
    {
        m_messages.emplace_back(static_cast<const char*>(message));
        return answer;
    }

    void Press(const wchar_t* button)
    {
        answer = _bstr_t(L"<FDT><FDTUserMessage resultMessage='") + button + L"'/></FDT>";
    }
    std::vector<std::string> TakeMessages() { return std::exchange(m_messages, {}); }

    _bstr_t answer;

private:
    std::vector<std::string> m_messages;
};
