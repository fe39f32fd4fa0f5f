/*
 * Gives each interface listed here a smart pointer named after it with Ptr at the end, so IDtm
 * gets IDtmPtr. The pointers count references by themselves: a copy adds one and the destructor
 * releases it. The generated header must come first, as __uuidof needs the declared interfaces.
 */
#pragma once

// The interfaces between the DTM, its user interface and the frame application, and their smart pointers.

#include "platform/com/Com.h"
#include "platform/interfaces/Interfaces.h"  // made from Interfaces.idl

// The second argument is the identifier that the pointer asks for when it is set from a pointer of
// another interface type.
_COM_SMARTPTR_TYPEDEF(IDtm, __uuidof(IDtm));
_COM_SMARTPTR_TYPEDEF(IDtmActiveXInformation, __uuidof(IDtmActiveXInformation));
_COM_SMARTPTR_TYPEDEF(IDtmInformation, __uuidof(IDtmInformation));
// Setting this from an IDtmInformationPtr runs QueryInterface. An object without the newer
// interface leaves it null instead of throwing, so test it before use: a call through a null
// pointer throws a _com_error.
_COM_SMARTPTR_TYPEDEF(IDtmInformation2, __uuidof(IDtmInformation2));
_COM_SMARTPTR_TYPEDEF(IDtmParameter, __uuidof(IDtmParameter));
_COM_SMARTPTR_TYPEDEF(IDtmDocumentation, __uuidof(IDtmDocumentation));
_COM_SMARTPTR_TYPEDEF(IDtmChannel, __uuidof(IDtmChannel));
_COM_SMARTPTR_TYPEDEF(IFdtChannelCollection, __uuidof(IFdtChannelCollection));
_COM_SMARTPTR_TYPEDEF(IFdtEvents, __uuidof(IFdtEvents));
_COM_SMARTPTR_TYPEDEF(IFdtCommunicationEvents, __uuidof(IFdtCommunicationEvents));
_COM_SMARTPTR_TYPEDEF(IFdtCommunicationEvents2, __uuidof(IFdtCommunicationEvents2));
_COM_SMARTPTR_TYPEDEF(IDtmActiveXControl, __uuidof(IDtmActiveXControl));
// Passing the address of such a pointer as an out parameter first releases what it held.
_COM_SMARTPTR_TYPEDEF(IFdtChannel, __uuidof(IFdtChannel));
_COM_SMARTPTR_TYPEDEF(IFdtChannelSubTopology, __uuidof(IFdtChannelSubTopology));
_COM_SMARTPTR_TYPEDEF(IFdtChannelSubTopology2, __uuidof(IFdtChannelSubTopology2));
_COM_SMARTPTR_TYPEDEF(IFdtFunctionBlockData, __uuidof(IFdtFunctionBlockData));
_COM_SMARTPTR_TYPEDEF(IFdtChannelScan, __uuidof(IFdtChannelScan));
_COM_SMARTPTR_TYPEDEF(IFdtCommunication, __uuidof(IFdtCommunication));
_COM_SMARTPTR_TYPEDEF(IFdtContainer, __uuidof(IFdtContainer));
_COM_SMARTPTR_TYPEDEF(IFdtActiveX, __uuidof(IFdtActiveX));
_COM_SMARTPTR_TYPEDEF(IFdtDialog, __uuidof(IFdtDialog));
_COM_SMARTPTR_TYPEDEF(IFdtTopology, __uuidof(IFdtTopology));
_COM_SMARTPTR_TYPEDEF(IDtmEvents, __uuidof(IDtmEvents));
_COM_SMARTPTR_TYPEDEF(IDtmEvents2, __uuidof(IDtmEvents2));
_COM_SMARTPTR_TYPEDEF(IDtmAuditTrailEvents, __uuidof(IDtmAuditTrailEvents));
_COM_SMARTPTR_TYPEDEF(IFrameScanEvents, __uuidof(IFrameScanEvents));
_COM_SMARTPTR_TYPEDEF(IFrameExplorerView, __uuidof(IFrameExplorerView));
_COM_SMARTPTR_TYPEDEF(IDTMBaseServices, __uuidof(IDTMBaseServices));
_COM_SMARTPTR_TYPEDEF(IParameterAccess, __uuidof(IParameterAccess));
_COM_SMARTPTR_TYPEDEF(IMethodInteraction, __uuidof(IMethodInteraction));
_COM_SMARTPTR_TYPEDEF(IUserInteraction, __uuidof(IUserInteraction));
_COM_SMARTPTR_TYPEDEF(IObserveUIAccess, __uuidof(IObserveUIAccess));
// Calls between apartments need a proxy for this interface; ProvideUpdateUIProxy gives the calling
// apartment one where none is registered.
_COM_SMARTPTR_TYPEDEF(IUpdateUI, __uuidof(IUpdateUI));
_COM_SMARTPTR_TYPEDEF(IChannelConfiguration, __uuidof(IChannelConfiguration));
_COM_SMARTPTR_TYPEDEF(IChannelDictionaryAdmin, __uuidof(IChannelDictionaryAdmin));
_COM_SMARTPTR_TYPEDEF(IAlternateDtmServices, __uuidof(IAlternateDtmServices));
_COM_SMARTPTR_TYPEDEF(IAlternateTextSource, __uuidof(IAlternateTextSource));
_COM_SMARTPTR_TYPEDEF(IDTMCore, __uuidof(IDTMCore));
_COM_SMARTPTR_TYPEDEF(IDataAccess, __uuidof(IDataAccess));
_COM_SMARTPTR_TYPEDEF(IUICtrl, __uuidof(IUICtrl));
