#pragma once

#include "platform/com/Com.h"

enum class ConnectionDisplayState
{
    Connected,
    Disconnected,
    Connecting,
    Disconnecting,
    StandBy,
    Disturbed,
};

// Where the values on the pages come from.
enum class DataSourceState
{
    DataSet,
    DataSetLocked,
    Device,
    DeviceLocked,
    DeviceAndDataSet,
    DeviceAndDataSetLocked,
};

// A click on its pane fires a CStatusAreaEvent with this as the state.
enum class DeviceDiagnosticStatus
{
    Deactivated,
    Failure,
    FunctionCheck,
    OutOfSpecification,
    MaintenanceRequired,
    Good,
    None,
};

enum class ModificationState
{
    Insecure,
    Invalid,
    Modified,
    None,
};

enum class UIUserLevel
{
    Observer,
    Operator,
    Maintenance,
    PlanningEngineer,
    Administrator,
    OemService,
    None,
};

// The status bar.
class IStatusArea
{
public:
    virtual ~IStatusArea() = default;

    virtual void SetText(const _bstr_t& message) = 0;
    virtual void SetConnectionState(ConnectionDisplayState state) = 0;
    virtual void SetCommunicating(bool communicating) = 0;
    virtual void SetDataSource(DataSourceState source) = 0;
    virtual void SetModificationState(ModificationState state) = 0;
    virtual void SetDirectMode(bool direct) = 0;
    virtual void SetDeviceStatus(DeviceDiagnosticStatus status) = 0;
    virtual void SetDeviceStatusClickable(bool clickable) = 0;
    virtual void SetUserLevel(UIUserLevel level) = 0;

    // Those with an answer give the former value.
    virtual void ShowProgress(bool show) = 0;
    virtual void SetProgressRange(WORD minimum, WORD maximum) = 0;
    virtual int SetProgressPos(int position) = 0;
    virtual int OffsetProgressPos(int increment) = 0;
    virtual int SetProgressStep(int step) = 0;
};
