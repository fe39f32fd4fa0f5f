#pragma once

#include <vector>

#include "online_ui/views/FixedPage.h"

// The first page of the block level: modes, error and execution of each block.
class CBlockRootMenu : public CFixedPage
{
public:
    static constexpr UINT_PTR OfflineTimer = 3;  // once: shows what is left when the connection has ended

    explicit CBlockRootMenu(IParameterAccess* dtm);

    void Activate() override;
    void UpdateUI(UINotificationId id, const _bstr_t& data) override;
    void UpdateEditState() override;

    void RequestBlockScheduleFromViews() const;
    void ResetBlockExecutionIcons() const;  // "not available", until the schedule arrives

private:
    void OnInitDialog() override;
    MessageResult OnMessage(const WindowMessage& message) override;

    void AttachControls();
    void ShowTexts() const;
    void ShowExecutionColumn(bool show) const;
    void ShowSchedule(const _bstr_t& document) const;
    void TakeDtmInfo(const DtmInfo& info);
    void ReloadControls();

    std::vector<CFdtControlBase*> m_targetModes;
};
