#include "framework/documents/FdtVersionExtender.h"

#include <algorithm>

#include "framework/dtm/StateSet.h"

namespace
{
using enum DtmState;
using enum FdtOutgoingCall;

struct OutgoingCallRow
{
    FdtOutgoingCall call;
    const wchar_t* name;
    CStateSet states;  // in which an FDT 1.2.1 frame may get the call
};

// clang-format off
constexpr OutgoingCallRow OutgoingCallStateTable[] = {
    {GetXMLSchemaPath,                  L"IFdtContainer::GetXMLSchemaPath",                           FromNewEnabled | ExistingCreated},
    {LockDataSet,                       L"IFdtContainer::LockDataSet",                                FromRunning},
    {SaveRequest,                       L"IFdtContainer::SaveRequest",                                FromRunning},
    {UnlockDataSet,                     L"IFdtContainer::UnlockDataSet",                              FromRunning},
    {OnApplicationClosed,               L"IDtmEvents::OnApplicationClosed",                           FromRunning},
    {OnDownloadFinished,                L"IDtmEvents::OnDownloadFinished",                            {Online}},
    {OnErrorMessage,                    L"IDtmEvents::OnErrorMessage",                                FromNewEnabled | ExistingCreated},
    {OnFunctionChanged,                 L"IDtmEvents::OnFunctionChanged",                             FromRunning},
    {OnChannelFunctionChanged,          L"IDtmEvents::OnChannelFunctionChanged",                      FromRunning},
    {OnInvokedFunctionFinished,         L"IDtmEvents::OnInvokedFunctionFinished",                     FromRunning},
    {OnNavigation,                      L"IDtmEvents::OnNavigation",                                  FromConfigured},
    {OnOnlineStateChanged,              L"IDtmEvents::OnOnlineStateChanged",                          WithCommunication},
    {OnParameterChanged,                L"IDtmEvents::OnParameterChanged",                            FromRunning},
    {OnPreparedToRelease,               L"IDtmEvents::OnPreparedToRelease",                           {Zombie}},
    {OnPreparedToReleaseCommunication,  L"IDtmEvents::OnPreparedToReleaseCommunication",              WithCommunication},
    {OnPrint,                           L"IDtmEvents::OnPrint",                                       FromRunning},
    {OnProgress,                        L"IDtmEvents::OnProgress",                                    FromConfigured},
    {OnScanResponse,                    L"IDtmEvents::OnScanResponse",                                {Online}},
    {OnUploadFinished,                  L"IDtmEvents::OnUploadFinished",                              {Online}},
    {DtmAuditTrailEvents,               L"IDtmAuditTrailEvents",                                      FromConfigured},
    {FdtActiveX,                        L"IFdtActiveX",                                               FromRunning},
    {FdtActiveX2,                       L"IFdtActiveX2",                                              FromRunning},
    {FdtBulkData,                       L"IFdtBulkData",                                              FromNewEnabled},
    {FdtDialog,                         L"IFdtDialog",                                                FromRunning},
    {FdtTopology,                       L"IFdtTopology",                                              FromConfigured},
    {OnItemListResponse,                L"IDtmSingleDeviceDataAccessEvents::OnItemListResponse",      FromConfigured},
    {OnDeviceItemListChanged,           L"IDtmSingleDeviceDataAccessEvents::OnDeviceItemListChanged", FromConfigured},
    {OnReadResponse,                    L"IDtmSingleDeviceDataAccessEvents::OnReadResponse",          WhileDeviceIsReachable},
    {OnWriteResponse,                   L"IDtmSingleDeviceDataAccessEvents::OnWriteResponse",         WhileDeviceIsReachable},
    {DtmSingleInstanceDataAccessEvents, L"IDtmSingleInstanceDataAccessEvents",                        FromConfigured},
};
// clang-format on

const OutgoingCallRow* FindRow(FdtOutgoingCall call)
{
    const auto row = std::ranges::find(OutgoingCallStateTable, call, &OutgoingCallRow::call);
    return row == std::end(OutgoingCallStateTable) ? nullptr : row;
}
}  // namespace

_bstr_t CFdtVersionExtenderBase::GetConditionName(FdtOutgoingCall call) const
{
    const OutgoingCallRow* const row = FindRow(call);
    return row ? row->name : L"? Unknown Condition ?";
}

bool CFdtVersionExtender_1_2_1::IsOutgoingCallAllowed(FdtOutgoingCall call) const
{
    const OutgoingCallRow* const row = FindRow(call);
    return row && row->states.Contains(m_status.GetState());
}
