/*
 * Declares the one call by which notifications reach their receivers, among them pages and hosted
 * dialogs.
 */
#pragma once

#include "framework/foundation/UINotificationId.h"
#include "platform/com/Com.h"

// Takes the DTM's notifications.
class IInternalUpdateUI
{
public:
    virtual ~IInternalUpdateUI() = default;

    virtual void UpdateUI(UINotificationId id, const _bstr_t& text) = 0;
};
