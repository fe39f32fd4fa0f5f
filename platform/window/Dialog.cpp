/*
 * Makes the dialog inside a theme scope, adopts its window, then calls OnInitDialog.
 */
#include "platform/window/Dialog.h"

#include "platform/com/Module.h"
#include "platform/window/Theme.h"

void CDialog::Create(int templateId, HWND parent)
{
    const CThemeScope theme;
    Adopt(CheckCreated(CreateDialogParamW(GetModule(), MAKEINTRESOURCEW(templateId), parent, nullptr, 0)));
    OnInitDialog();
}
