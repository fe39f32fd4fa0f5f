#pragma once

#include <string>
#include <utility>
#include <vector>

#include "framework/foundation/NotificationSink.h"
#include "tests/support/Text.h"

// Keeps what the user interfaces are told, as "name id text"; for all of them the name is "*".
class CRecordingSink : public INotificationSink
{
public:
    void NotifyControl(const _bstr_t& name, long id, const _bstr_t& text) override
    {
        m_notifications.push_back(Text(name) + " " + std::to_string(id) + " " + Text(text));
    }
    void NotifyAllControls(long id, const _bstr_t& text) override { NotifyControl(L"*", id, text); }

    std::vector<std::string> Take() { return std::exchange(m_notifications, {}); }

private:
    std::vector<std::string> m_notifications;
};
