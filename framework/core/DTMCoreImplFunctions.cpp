#include "framework/core/DTMCoreImpl.h"

#include <algorithm>

#include "DeviceModel/model/FFDeviceModel.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "framework/foundation/FunctionId.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/TextFormatter.h"
#include "framework/foundation/UINotificationId.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"

namespace
{
// Switches the error lamp of a block, so that the user interface can be tried with a sound device.
struct TestFunction
{
    long id;
    const wchar_t* label;
    const wchar_t* name;
    ParameterID blockError;
    WORD value;
};

constexpr TestFunction TestFunctions[] = {
    {201, L"Turn RB Error LED on",    L"RBErrorOn",    Ids::RB::BLOCK_ERR,   1},
    {202, L"Turn RB Error LED off",   L"RBErrorOff",   Ids::RB::BLOCK_ERR,   0},
    {203, L"Turn AOTB Error LED on",  L"AOTBErrorOn",  Ids::AOTB::BLOCK_ERR, 1},
    {204, L"Turn AOTB Error LED off", L"AOTBErrorOff", Ids::AOTB::BLOCK_ERR, 0},
    {205, L"Turn AO Error LED on",    L"AOErrorOn",    Ids::AO::BLOCK_ERR,   1},
    {206, L"Turn AO Error LED off",   L"AOErrorOff",   Ids::AO::BLOCK_ERR,   0},
    {207, L"Turn PID1 Error LED on",  L"PID1ErrorOn",  Ids::PID1::BLOCK_ERR, 1},
    {208, L"Turn PID1 Error LED off", L"PID1ErrorOff", Ids::PID1::BLOCK_ERR, 0},
    {209, L"Turn PID2 Error LED on",  L"PID2ErrorOn",  Ids::PID2::BLOCK_ERR, 1},
    {210, L"Turn PID2 Error LED off", L"PID2ErrorOff", Ids::PID2::BLOCK_ERR, 0},
    {211, L"Turn Diag Error LED on",  L"DiagErrorOn",  Ids::DIAG::BLOCK_ERR, 1},
    {212, L"Turn Diag Error LED off", L"DiagErrorOff", Ids::DIAG::BLOCK_ERR, 0},
};

void LoadTestFunctions(CFunctionManager& functions)
{
    _bstr_t text = L"<FDT xmlns='x-schema:DTMFunctionsSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml'"
                   L" xmlns:appId='x-schema:FDTApplicationIdSchema.xml'>"
                   L"<Functions label='Test Functions' fdt:name='TestFunctions' help=''>"
                   L"<Functions label='Systemtest Functions' fdt:name='TestFunctions' help=''>";
    for (const TestFunction& function : TestFunctions)
        text += FormatText(L"<Function label='%s' fdt:name='%s' help='' functionId='%d' printable='0'>"
                           L"<Status toggle='0' checked='0' enabled='1' hidden='0' separator='0'/>"
                           L"</Function>",
                           {function.label, function.name, function.id});
    functions.LoadTemplate(text + L"</Functions></Functions></FDT>");
}
}  // namespace

void CDTMCoreImpl::RegisterFunctions()
{
    CFunctionManager& functions = GetFunctionManager();
    if (m_settings.showFunctionsForTesting) LoadTestFunctions(functions);

    functions
        .AddStandardFunction(FunctionOnlineParameterize, ApplicationOnlineParameterize, OnlineControlProgId,
                             FunctionAvailability::Online, true)
        .SetName(L"OnlineParameterizationName");
    functions.AddActiveXFunction(FunctionAbout, L"DTMCOREIMPL_ABOUTDTM_FUNCTION_LABEL", L"CreditsPane.UICtrl",
                                 FunctionAvailability::Always, false);
    functions.AddActiveXFunction(FunctionUnlistedOnlineUI, L"", L"{E6213558-D9E0-4d61-BCB7-2F81576AD2FD}",
                                 FunctionAvailability::Online, false);
}

void CDTMCoreImpl::Callback_AdjustFunctions(IXMLDOMDocument2* functions, long)
{
    const _bstr_t id = CConversions::long_to_bstr(FunctionUnlistedOnlineUI);
    if (const IXMLDOMNodePtr entry = SelectNodeByAttribute(functions, L"//Function", L"functionId", id))
        CXMLUtilities::RemoveXMLElement(entry);
}

bool CDTMCoreImpl::Callback_ExecuteFunction(long functionId, const _bstr_t&, _bstr_t&, bool&)
{
    const TestFunction* const function = std::ranges::find(TestFunctions, functionId, &TestFunction::id);
    if (function == std::end(TestFunctions)) return false;

    const IVirtualMemory& online = *GetDeviceModel().GetParameters().Get(OnlineDataSet);
    {
        const CAutoLock lock(*online.GetLock());
        online.GetPrimitiveParameter(function->blockError)->GetValueWrapper()->SetUInt16(function->value);
    }
    GetUIManager().NotifyAllControls(UINotifyRebuildUserInterface, {});
    return false;
}
