#pragma once

#include <memory>
#include <optional>

#include "framework/FF/FdtCalls.h"
#include "framework/channel/ChannelHandlers.h"
#include "framework/channel/ChannelOwner.h"
#include "framework/foundation/Guard.h"
#include "platform/com/Object.h"

enum ChannelFlags : DWORD
{
    ChannelWithSubTopology = 1,    // children and scans, and communication too
    ChannelWithCommunication = 2,  // IFdtCommunication and IFdtFunctionBlockData
    ChannelWithProtection = 4,     // keeps protectedByChannelAssignment and the frame application's tag
};

// An FDT channel of a DTM, on the frame application's thread. Its tag and protection are stored with the
// DTM's data set. A method that fails logs and answers S_OK with a false flag or an empty text; so do those
// of a channel that the frame application holds longer than its DTM.
class CChannel final
    : public CComObject<IChannelConfiguration, IFdtChannel, IFdtChannelSubTopology, IFdtChannelSubTopology2,
                        IFdtCommunication, IFdtFunctionBlockData, IFdtChannelScan>
{
public:
    // Null when it cannot be made. The handlers may be null; they must last as long as the owner.
    static IFdtChannelPtr Create(DWORD flags, std::weak_ptr<IChannelOwner> owner,
                                 IChannelCommunicationHandler* communication,
                                 IChannelSubTopologyHandler* subTopology, DWORD cookie);

    // IChannelConfiguration. The id is set once, and before the parameters.
    STDMETHODIMP SetParameterXML(BSTR document) override;
    STDMETHODIMP GetParameterXML(BSTR* document) override;
    STDMETHODIMP IsChannelProtected(VARIANT_BOOL* isProtected) override;
    STDMETHODIMP GetChannelFlags(long* flags) override;
    STDMETHODIMP GetChannelId(BSTR* id) override;
    STDMETHODIMP SetChannelId(BSTR id) override;
    STDMETHODIMP GetChannelTag(BSTR* tag) override;
    STDMETHODIMP SetChannelTag(BSTR tag) override;
    STDMETHODIMP GetSupportedProtocolsXML(BSTR* protocols) override;
    STDMETHODIMP AddSupportedProtocol(BSTR protocolId, BSTR protocolName) override;
    STDMETHODIMP Reserved17(BSTR, BSTR, BSTR, BSTR, BSTR) override { return E_NOTIMPL; }
    STDMETHODIMP Reserved18(BSTR, BSTR) override { return E_NOTIMPL; }

    // IFdtChannel
    STDMETHODIMP GetChannelPath(BSTR* path) override;
    STDMETHODIMP GetChannelParameters(BSTR, BSTR protocolId, BSTR* document) override;
    STDMETHODIMP SetChannelParameters(BSTR, BSTR protocolId, BSTR document, VARIANT_BOOL* accepted) override;

    // IFdtChannelSubTopology, IFdtChannelSubTopology2
    STDMETHODIMP ScanRequest(BSTR input, VARIANT_BOOL* accepted) override;
    STDMETHODIMP ValidateAddChild(BSTR systemTag, VARIANT_BOOL* accepted) override;
    STDMETHODIMP ValidateRemoveChild(BSTR systemTag, VARIANT_BOOL* accepted) override;
    STDMETHODIMP OnAddChild(BSTR systemTag) override;
    STDMETHODIMP OnRemoveChild(BSTR systemTag) override;
    STDMETHODIMP SetChildrenAddresses(BSTR deviceList, BSTR* result) override;

    // IFdtCommunication
    STDMETHODIMP Abort(BSTR communicationReference) override;
    STDMETHODIMP ConnectRequest(IFdtCommunicationEvents* events, BSTR invokeId, BSTR protocolId,
                                BSTR document, VARIANT_BOOL* accepted) override;
    STDMETHODIMP DisconnectRequest(BSTR invokeId, BSTR document, VARIANT_BOOL* accepted) override;
    STDMETHODIMP TransactionRequest(BSTR invokeId, BSTR document, VARIANT_BOOL* accepted) override;
    STDMETHODIMP GetSupportedProtocols(BSTR* protocols) override;
    STDMETHODIMP SequenceBegin(BSTR document, VARIANT_BOOL* accepted) override;
    STDMETHODIMP SequenceStart(BSTR document, VARIANT_BOOL* accepted) override;
    STDMETHODIMP SequenceEnd(BSTR document, VARIANT_BOOL* accepted) override;

    // IFdtFunctionBlockData
    STDMETHODIMP FunctionBlockDataRequest(BSTR, VARIANT_BOOL* accepted) override;
    STDMETHODIMP GetFailSafeData(BSTR, BSTR* document) override;

    // IFdtChannelScan
    STDMETHODIMP ScanRequest(BSTR input1, BSTR input2, VARIANT_BOOL* accepted) override;
    STDMETHODIMP CancelAction(BSTR input, VARIANT_BOOL* accepted) override;

private:
    CChannel();
    void Init(DWORD flags, std::weak_ptr<IChannelOwner> owner, IChannelCommunicationHandler* communication,
              IChannelSubTopologyHandler* subTopology, DWORD cookie);
    void* FindInterface(REFIID id) override;

    // The course of a method: S_OK whatever the work throws. A text is never null, a flag starts false.
    HRESULT Run(const CLocation& here, const auto& work);
    HRESULT RunWithFlag(const CLocation& here, VARIANT_BOOL* flag, const auto& work);
    HRESULT RunWithText(const CLocation& here, BSTR* text, const auto& work);
    HRESULT Forward(const CLocation& here, FdtCondition condition, VARIANT_BOOL* accepted, auto operation,
                    auto... inputs);

    IChannelOwner& GetOwner() const;  // only inside Run
    _bstr_t GetLogContext() const;
    void VerifyCondition(FdtCondition condition) const;
    IChannelCommunicationHandler& GetCommunicationHandler(const CLocation& here) const;
    void LogWarning(const CLocation& here, const _bstr_t& message, const _bstr_t& details) const;

    // A document without the attribute stays as it is.
    static void SetIdAttribute(IXMLDOMNode* document, const _bstr_t& value);
    static void SetTagAttribute(IXMLDOMNode* document, const _bstr_t& value);
    static void SetProtectedAttribute(IXMLDOMNode* document, const _bstr_t& value);
    static void SetFrameApplicationTagAttribute(IXMLDOMNode* document, const _bstr_t& value);

    _bstr_t MakePropertyKey(const wchar_t* name) const;
    _bstr_t GetProperty(const wchar_t* name) const;  // throws when it has not been stored
    std::optional<_bstr_t> FindProperty(const wchar_t* name) const;
    void SetProperty(const wchar_t* name, const _bstr_t& value);
    void ApplyStoredProperties(IXMLDOMNode* document) const;
    void StoreChannelProperties(IXMLDOMNode* document);
    bool IsProtected();
    bool IsProtocolSupported(const _bstr_t& protocolId);

    static IXMLDOMDocument2Ptr LoadBasicParameterTemplate();
    static IXMLDOMDocument2Ptr LoadProtocolsTemplate();
    static IXMLDOMDocument2Ptr ValidateChannelParameters(const _bstr_t& text, bool validate);
    void RefreshParameterDocument(IXMLDOMNode* document) const;  // with the id and the stored properties
    _bstr_t DescribeFor(const CLocation& here, const _bstr_t& protocolId);
    void TakeParameters(const CLocation& here, const _bstr_t& protocolId, const _bstr_t& text);

    bool SharesProtocolWith(CDTMProxy& child);
    HRESULT ReportChild(const CLocation& here, FdtCondition condition, BSTR systemTag, bool added);

    DWORD m_flags = ChannelWithSubTopology;
    _bstr_t m_id;
    std::weak_ptr<IChannelOwner> m_owner;
    IChannelCommunicationHandler* m_communication = nullptr;
    IChannelSubTopologyHandler* m_subTopology = nullptr;
    DWORD m_cookie = 0;
    IXMLDOMDocument2Ptr m_parameters;
    const IXMLDOMDocument2Ptr m_protocols;
};

HRESULT CChannel::Run(const CLocation& here, const auto& work)
{
    // The frame application may let go of both while the work is calling it.
    const IUnknownPtr self = GetOuter();
    const std::shared_ptr<IChannelOwner> owner = m_owner.lock();

    const auto run = [&]
    {
        if (!owner) throw CBaseException(here, ErrorNotInitialized, L"The channel's DTM has been released.");
        work();
    };
    Guard(here, run, GetLogContext());
    return S_OK;
}

HRESULT CChannel::RunWithFlag(const CLocation& here, VARIANT_BOOL* flag, const auto& work)
{
    if (!flag) return E_POINTER;
    *flag = VARIANT_FALSE;
    return Run(here, work);
}

HRESULT CChannel::RunWithText(const CLocation& here, BSTR* text, const auto& work)
{
    if (!text) return E_POINTER;
    *text = nullptr;
    Run(here, [&] { *text = work().copy(); });
    if (!*text) *text = SysAllocString(L"");
    return S_OK;
}

HRESULT CChannel::Forward(const CLocation& here, FdtCondition condition, VARIANT_BOOL* accepted,
                          auto operation, auto... inputs)
{
    const auto forward = [&]
    {
        VerifyCondition(condition);
        (GetCommunicationHandler(here).*operation)(inputs..., accepted, m_cookie);
    };
    return RunWithFlag(here, accepted, forward);
}
