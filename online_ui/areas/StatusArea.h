/*
 * Declares the status bar window behind IStatusArea, together with the signs and pane numbers it
 * works with. Panes with text are tracked in m_labels and panes with an icon and tooltip in
 * m_markers, since the first must be rewritten on a change of language and the second compared
 * before each update. The controller supplies the texts and receives the click events, so it must
 * outlive the area.
 */
#pragma once

#include "online_ui/areas/FrameArea.h"
#include "online_ui/common/IconCache.h"
#include "online_ui/common/StatusArea.h"
#include "online_ui/common/TextResource.h"

#include <map>
#include <optional>

class IUIController;

// What a pane shows. The default leaves it empty.
struct StatusSign
{
    std::optional<IconId> icon = {};
    std::optional<UITextId> words = {};

    // Lets ShowMarker recognise a sign that is already shown.
    bool operator==(const StatusSign&) const = default;
};

// From left to right.
enum StatusPane : int
{
    // The values serve as pane indices in the messages to the bar and as positions in PaneWidths,
    // so they must start at 0 and have no gaps. A new pane needs a width at the same position.
    // PaneMessage has to stay last, because its value is also the number of fixed widths.
    PaneConnection,
    PaneCommunication,
    PaneDataSource,
    PaneSpare,
    PaneModification,
    PaneDirectMode,
    PaneDeviceStatus,
    PaneUserLevel,
    PaneProgress,
    PaneMessage,
};

class CStatusArea : public CFrameArea<CWindow>, public IStatusArea
{
public:
    static constexpr UINT_PTR AfterglowTimer = 65001;  // ends the sign of communication

    explicit CStatusArea(IUIController& controller) : m_controller(controller) {}
    // The window goes while the maps and the progress bar member still exist.
    ~CStatusArea() override { Destroy(); }

    void Create(HWND parent) override;
    void MoveTo(const RECT& bounds) override;
    void UpdateUI(UINotificationId id, const _bstr_t& text) override;

    // In the words of the DTM's information document.
    void SetConnectionStateText(const _bstr_t& state);
    void SetUserLevelText(const _bstr_t& level);

    void SetText(const _bstr_t& message) override;
    void SetConnectionState(ConnectionDisplayState state) override;
    void SetCommunicating(bool communicating) override;
    void SetDataSource(DataSourceState source) override;
    void SetModificationState(ModificationState state) override;
    void SetDirectMode(bool direct) override;
    void SetDeviceStatus(DeviceDiagnosticStatus status) override;
    void SetDeviceStatusClickable(bool clickable) override;
    void SetUserLevel(UIUserLevel level) override;

    void ShowProgress(bool show) override;
    void SetProgressRange(WORD minimum, WORD maximum) override;
    int SetProgressPos(int position) override;
    int OffsetProgressPos(int increment) override;
    int SetProgressStep(int step) override;

private:
    MessageResult OnMessage(const WindowMessage& message) override;
    MessageResult OnReflected(const WindowMessage& message) override;

    void DivideIntoPanes();
    RECT GetPaneBounds(StatusPane pane) const;
    void ShowLabel(StatusPane pane, const StatusSign& sign);
    void ShowMarker(StatusPane pane, const StatusSign& sign);  // its words are the tooltip
    _bstr_t GetWords(const StatusSign& sign) const;
    bool IsDeviceStatusClickable() const;

    IUIController& m_controller;
    CWindow m_progressBar;
    std::map<StatusPane, std::optional<UITextId>> m_labels;  // for a change of language
    std::map<StatusPane, StatusSign> m_markers;              // as they are shown
    // Holds None also for a status that has no sign of its own.
    DeviceDiagnosticStatus m_deviceStatus = DeviceDiagnosticStatus::None;
    // Clicks are reported unless the owner turns them off.
    bool m_isDeviceStatusClickable = true;
};
