/*
 * Builds one object for each row of a constant table, sets its texts and its start screen, and
 * hands it to the method store. Initialize is the entry and wraps RegisterMethods, so that a
 * failure ends in the log. What differs between the methods stands in their rows, which keeps the
 * loop free of special cases. A further method needs an id, the include of its class and one row.
 */
#include "DtmSpecific/methods/MethodInitializer.h"

#include "DeviceModel/methods/MethodStore.h"
#include "DtmSpecific/ids/MethodIds.h"
#include "DtmSpecific/methods/AngleAdjustment.h"
#include "DtmSpecific/methods/AutomaticSetup.h"
#include "DtmSpecific/methods/ClearingProcedure.h"
#include "DtmSpecific/methods/ManualAdjustment.h"
#include "DtmSpecific/methods/ParameterActions.h"
#include "DtmSpecific/methods/SignalTest.h"
#include "DtmSpecific/methods/TravelHistogram.h"
#include "framework/foundation/Guard.h"

namespace
{
// The instances share one signature, whatever class they build, and so fit the function pointer in
// MethodRow. Method must derive from CMethodBase and accept an environment, an id, a name and a
// help key. A class derived from CDeviceMethod can inherit that constructor with a using
// declaration.
template <class Method>
std::unique_ptr<CMethodBase> Create(CMethodEnvironment& environment, ParameterID id, const wchar_t* name)
{
    // The help key given here is provisional: RegisterMethods replaces it where the row has one.
    return std::make_unique<Method>(environment, id, name, L"");
}

// The start screen shows the help. An action has no user interface to show it in.
constexpr bool StartScreen = true;
// Does not follow from the help key: AutomaticSetup has a help text and still goes without the
// start screen.
constexpr bool NoStartScreen = false;

// The members are filled by position, so a new one in the middle shifts the values of the existing
// rows. The last three have the same type: the compiler does not notice when a label and a help
// key change places. A null key means that its setter is not called.
struct MethodRow
{
    // Goes to the constructor as well as to the store, so that the object and its entry agree.
    ParameterID id;
    // Makes a new object with each call, which then belongs to the caller.
    std::unique_ptr<CMethodBase> (*create)(CMethodEnvironment&, ParameterID, const wchar_t*);
    // Written out, not derived from the class: CAOTB__METHOD__post_write_MODE_Target goes by
    // AOTB__post_write_MODE_Target. Whoever starts a method by name must use the spelling of the
    // row.
    const wchar_t* name;  // by which a menu's button and the user interface start it
    bool startScreen;
    // The actions leave it null, so ResourceBlock_readSoftwareRevision, for example, has its name
    // as its label.
    const wchar_t* labelKey;  // null: the name
    const wchar_t* helpKey;
    // ComputeTravelRatios has a label but no button text, so its pages take the label as their
    // title.
    const wchar_t* buttonTextKey;  // also the title of the pages; null: the label is
};

// clang-format off
constexpr MethodRow Methods[] = {
    {MethodIds::AutomaticSetup,               Create<CAOTB__METHOD__autosetup_method>,                    L"AOTB__METHOD__autosetup_method",                    NoStartScreen, L"autosetup_method_Label",               L"autosetup_method_Help",               L"autosetup_method_ButtonText"              },
    {MethodIds::InputSignalTest,              Create<CAOTB__METHOD__dmy_input_sig_method>,                L"AOTB__METHOD__dmy_input_sig_method",                NoStartScreen, L"dmy_input_sig_method_Label",           L"dmy_input_sig_method_Help",           L"dmy_input_sig_method_ButtonText"          },
    {MethodIds::DriveSignalTest,              Create<CAOTB__METHOD__dmy_drive_sig_method>,                L"AOTB__METHOD__dmy_drive_sig_method",                NoStartScreen, L"dmy_drive_sig_method_Label",           L"dmy_drive_sig_method_Help",           L"dmy_drive_sig_method_ButtonText"          },
    {MethodIds::ManualAdjustment,             Create<CAOTB__METHOD__manual_adjust_method>,                L"AOTB__METHOD__manual_adjust_method",                NoStartScreen, L"manual_adjust_method_Label",           L"manual_adjust_method_Help",           L"manual_adjust_method_ButtonText"          },
    {MethodIds::AngleAdjustment,              Create<CAOTB__METHOD__angle_adjust_method>,                 L"AOTB__METHOD__angle_adjust_method",                 NoStartScreen, L"angle_adjust_method_Label",            L"angle_adjust_method_Help",            L"angle_adjust_method_ButtonText"           },
    {MethodIds::ClearTravelHistogram,         Create<CDiagBlock__METHOD__clear_travel_rate_count_method>, L"DiagBlock__METHOD__clear_travel_rate_count_method", StartScreen,   L"clear_travel_rate_count_method_Label", L"clear_travel_rate_count_method_Help", L"clear_travel_rate_count_method_ButtonText"},
    {MethodIds::ComputeTravelRatios,          Create<CDiagBlock__METHOD__pre_edit_travel_histogram_menu>, L"DiagBlock__METHOD__pre_edit_travel_histogram_menu", NoStartScreen, L"pre_edit_travel_histogram_menu_Label", nullptr,                                nullptr                                     },
    {MethodIds::ClearStickSlipCount,          Create<CDiagBlock__METHOD__clear_stick_slip_count_method>,  L"DiagBlock__METHOD__clear_stick_slip_count_method",  NoStartScreen, L"clear_stick_slip_count_method_Label",  L"clear_stick_slip_count_method_Help",  L"clear_stick_slip_count_method_ButtonText" },
    {MethodIds::ClearTravelSpeeds,            Create<CDiagBlock__METHOD__clear_max_travel_speed_data>,    L"DiagBlock__METHOD__clear_max_travel_speed_data",    StartScreen,   L"clear_max_travel_speed_data_Label",    L"clear_max_travel_speed_data_Help",    L"clear_max_travel_speed_data_ButtonText"   },
    {MethodIds::SplitMeasurementStatus,       Create<CDiagBlock__METHOD__post_read_measurement_status>,   L"DiagBlock__post_read_acion_measurement_status",     StartScreen,   nullptr,                                 nullptr,                                nullptr                                     },
    {MethodIds::ReadSoftwareRevision,         Create<CResourceBlock_readSoftwareRevision>,                L"ResourceBlock_readSoftwareRevision",                StartScreen,   nullptr,                                 nullptr,                                nullptr                                     },
    {MethodIds::TransducerTargetWritten,      Create<CAOTB__METHOD__post_write_MODE_Target>,              L"AOTB__post_write_MODE_Target",                      StartScreen,   nullptr,                                 nullptr,                                nullptr                                     },
    {MethodIds::TransducerTarget2Written,     Create<CAOTB__METHOD__post_write_MODE_Target_2>,            L"AOTB__post_write_MODE_Target_2",                    StartScreen,   nullptr,                                 nullptr,                                nullptr                                     },
    {MethodIds::TransducerTargetBitsWritten,  Create<CAOTB__METHOD__post_write_MODE_Target_3>,            L"AOTB__post_write_MODE_Target_3",                    StartScreen,   nullptr,                                 nullptr,                                nullptr                                     },
    {MethodIds::DiagnosticsTargetWritten,     Create<CDiagBlock__METHOD__post_write_MODE_Target>,         L"DiagBlock__post_write_MODE_Target",                 StartScreen,   nullptr,                                 nullptr,                                nullptr                                     },
    {MethodIds::DiagnosticsTargetBitsWritten, Create<CDiagBlock__METHOD__post_write_MODE_Target_2>,       L"DiagBlock__post_write_MODE_Target_2",               StartScreen,   nullptr,                                 nullptr,                                nullptr                                     },
    {MethodIds::TransducerTagWritten,         Create<CAOTB__METHOD__post_write_BLOCK_TAG>,                L"AOTB__METHOD__post_write_BLOCK_TAG",                StartScreen,   nullptr,                                 nullptr,                                nullptr                                     },
    {MethodIds::OutputTagWritten,             Create<CAO__METHOD__post_write_BLOCK_TAG>,                  L"AO__METHOD__post_write_BLOCK_TAG",                  StartScreen,   nullptr,                                 nullptr,                                nullptr                                     },
    {MethodIds::Pid1TagWritten,               Create<CPID1__METHOD__post_write_BLOCK_TAG>,                L"PID1__METHOD__post_write_BLOCK_TAG",                StartScreen,   nullptr,                                 nullptr,                                nullptr                                     },
    {MethodIds::Pid2TagWritten,               Create<CPID2__METHOD__post_write_BLOCK_TAG>,                L"PID2__METHOD__post_write_BLOCK_TAG",                StartScreen,   nullptr,                                 nullptr,                                nullptr                                     },
    {MethodIds::DiagnosticsTagWritten,        Create<CDiagBlock__METHOD__post_write_BLOCK_TAG>,           L"DiagBlock__METHOD__post_write_BLOCK_TAG",           StartScreen,   nullptr,                                 nullptr,                                nullptr                                     },
    {MethodIds::ResourceTagWritten,           Create<CResourceBlock__METHOD__post_write_BLOCK_TAG>,       L"ResourceBlock__METHOD__post_write_BLOCK_TAG",       StartScreen,   nullptr,                                 nullptr,                                nullptr                                     },
};
// clang-format on
}  // namespace

// Registration stops at the first exception. If the third row cannot be built, the first two
// methods are in the store, but neither the third nor a later one is. The order of the rows
// therefore decides what is left after a failure.
void CMethodInitializer::Initialize()
{
    const CLocation here("CMethodInitializer::Initialize");
    const auto registerAll = [this] { RegisterMethods(); };
    Guard(here,
          [&] { Convert(here, registerAll); });  // the log names the table as well as the place that failed
}

void CMethodInitializer::RegisterMethods() const
{
    for (const MethodRow& row : Methods)
    {
        // The local pointer owns the method until the last step. If a setter throws, the method is
        // destroyed with it, and the store does not receive one that is half set up.
        std::unique_ptr<CMethodBase> method = row.create(m_environment, row.id, row.name);
        // Without a key, the label stays the name, which CDeviceMethod has passed to its base as
        // the label.
        if (row.labelKey) method->SetLabel(row.labelKey);
        if (row.helpKey) method->SetHelp(row.helpKey);
        if (row.buttonTextKey) method->SetButtonText(row.buttonTextKey);
        // Called for each row, unlike the three setters above: a row without a button text must
        // get false, or its title would depend on a text that was not set.
        method->SetButtonTextAsTitle(row.buttonTextKey != nullptr);
        method->SetShowStartScreen(row.startScreen);
        // Has to be the last step: the move empties the pointer, and a setter called after it
        // would go through null.
        m_environment.GetMethodStore().AddMethod(row.id, std::move(method));
    }
}
