#pragma once

#include "framework/foundation/UserMessage.h"
#include "platform/com/Com.h"

class IContainerServices;

// Shows messages through the frame application and waits until the user has answered. The numbers are those
// of UserMessage.h; user interfaces pass them on unchecked.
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
