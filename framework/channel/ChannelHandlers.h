#pragma once

#include "platform/interfaces/FdtInterfaces.h"

// Through these a communication or gateway DTM does the work of its channels. They are called on the frame
// application's thread; what they throw is logged.

class CDtmDeviceList;
class CDTMProxy;

// Gets the caller's own arguments and the channel's cookie. It sets the flag when it takes the request.
class IChannelCommunicationHandler
{
public:
    virtual ~IChannelCommunicationHandler() = default;
    virtual void ConnectRequest(IFdtCommunicationEvents* events, BSTR invokeId, BSTR protocolId,
                                BSTR document, VARIANT_BOOL* accepted, DWORD cookie) = 0;
    virtual void DisconnectRequest(BSTR invokeId, BSTR document, VARIANT_BOOL* accepted, DWORD cookie) = 0;
    virtual void TransactionRequest(BSTR invokeId, BSTR document, VARIANT_BOOL* accepted, DWORD cookie) = 0;
    virtual void SubTopologyScanRequest(BSTR input, VARIANT_BOOL* accepted, DWORD cookie) = 0;
    virtual void ChannelScanRequest(BSTR input1, BSTR input2, VARIANT_BOOL* accepted, DWORD cookie) = 0;
    virtual void CancelAction(BSTR input, VARIANT_BOOL* accepted, DWORD cookie) = 0;
    virtual void Abort(BSTR communicationReference, DWORD cookie) = 0;
    virtual void SequenceBegin(BSTR document, VARIANT_BOOL* accepted, DWORD cookie) = 0;
    virtual void SequenceEnd(BSTR document, VARIANT_BOOL* accepted, DWORD cookie) = 0;
    virtual void SequenceStart(BSTR document, VARIANT_BOOL* accepted, DWORD cookie) = 0;
};

// A proxy and a device list last for the one call.
class IChannelSubTopologyHandler
{
public:
    virtual ~IChannelSubTopologyHandler() = default;

    // An empty text leaves the answer to the channel; "UNSUPPORTED" means that there is none.
    virtual _bstr_t GetChannelParameters(const _bstr_t& channelId, const _bstr_t& protocolId) = 0;
    virtual bool SetChannelParameters(const _bstr_t& channelId, const _bstr_t& protocolId,
                                      const _bstr_t& document) = 0;
    virtual void OnChildAddedOrRemoved(const _bstr_t& channelId, CDTMProxy& child, bool added) = 0;
    virtual bool ValidateChild(const _bstr_t& channelId, CDTMProxy& child, bool toBeAdded) = 0;
    virtual void SetChildrenAddresses(const _bstr_t& channelId, CDtmDeviceList& devices) = 0;  // in place
};
