#pragma once

#include <vector>

#include "platform/interfaces/FdtInterfaces.h"

// What the DTM asks of the frame application. The DTM base implements it; calls come from any thread. The
// frame may call back from inside each of them.
class IContainerServices
{
public:
    virtual ~IContainerServices() = default;

    // These log their failures and answer false, null or nothing.
    virtual bool OpenActiveXControlRequest(const _bstr_t& functionCall) = 0;
    virtual bool CloseActiveXRequest(const _bstr_t& invokeId, bool decoupled) = 0;  // decoupled: only posted
    virtual bool LockDataSet() = 0;  // the frame's lock; the persistence manager counts ours
    virtual bool UnlockDataSet() = 0;
    virtual IUnknownPtr GetDTMForSystemTag(const _bstr_t& systemTag) = 0;  // give it back with the next one
    virtual bool ReleaseDTMForSystemTag(const _bstr_t& systemTag) = 0;
    virtual bool IsProtocolRequired(const _bstr_t& childSystemTag, const _bstr_t& protocolId) = 0;
    virtual void GetLinkedDTMs(const _bstr_t& systemTag, const _bstr_t& channelPath,
                               std::vector<_bstr_t>& childSystemTags) = 0;  // appends
    virtual _bstr_t UserDialog(const _bstr_t& message) = 0;  // documents; empty when it could not be shown
    virtual IFdtContainerPtr GetContainer() const = 0;

    // These throw: ErrorInterfaceNotSupported when the frame has no topology, ErrorChannelNotFound for an
    // unknown channel, ErrorFrameCall when the frame refuses.
    virtual void GetChildren(const _bstr_t& channelName, std::vector<_bstr_t>& childSystemTags) = 0;
    virtual void DeleteChild(const _bstr_t& channelName, const _bstr_t& childSystemTag) = 0;
    virtual _bstr_t CreateChild(const _bstr_t& channelName, const _bstr_t& description) = 0;
};
