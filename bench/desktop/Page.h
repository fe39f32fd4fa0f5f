#pragma once

#include "bench/frame/Documents.h"
#include "bench/screen/TopWindow.h"

namespace Bench
{
// A window with what the DTM has printed. It ends when its user closes it.
class CPage : public CTopWindow
{
public:
    explicit CPage(const Printout& printout);
    ~CPage() override { Destroy(); }

private:
    MessageResult OnMessage(const WindowMessage& message) override;

    const HWND m_text;
};
}  // namespace Bench
