#pragma once

#include "DeviceModel/commands/CommunicationService.h"
#include "framework/FF/FmsRecords.h"

class CFFH1AccessSynchron;
class CLocation;
class IDataSetPublisher;
class IDTMStatus;

inline constexpr wchar_t ManagementVfdTag[] = L"MG_VFD";

// FF services beside the reading and writing of parameters. Except for ExecuteCommand and the reads of the
// management information (MIB) none throws: false is also the answer to a failure, which is logged and shown
// by the frame application. With "raw" the user interfaces get the device's answer as it came, and the
// results stay as they are.
class IFFCommunication
{
public:
    virtual ~IFFCommunication() = default;
    virtual void ExecuteCommand(CCommandIdentifier command) = 0;
    virtual bool FMSStatus(const _bstr_t& vfdTag, long& logicalStatus, long& physicalStatus,
                           CFmsServiceError& error, bool raw) = 0;
    virtual bool FMSIdentify(const _bstr_t& vfdTag, _bstr_t& vendor, _bstr_t& modelName, _bstr_t& revision,
                             CFmsServiceError& error, bool raw) = 0;
    virtual bool FMSReadFromMIB(WORD objectIndex, _bstr_t& octets, CFmsServiceError& error) = 0;
    virtual bool FMSReadFromMIB(WORD objectIndex, BYTE subIndex, _bstr_t& octets,
                                CFmsServiceError& error) = 0;
    virtual bool FMSGetOd(const _bstr_t& vfdTag, bool allAttributes, bool startFlag, GetOdIndexKind kind,
                          DWORD index, bool& moreFollows, BYTE& numberOfObjectDescriptions,
                          _bstr_t& objectDescriptions, CFmsServiceError& error, bool raw) = 0;
    virtual bool SMIdentify(CSmIdentifyResponse& response, CSmStandardResponse& error, bool raw) = 0;
    virtual bool SMFindTag(const CSmQueryFB& query, CSmReplyFB& reply, CSmStandardResponse& error,
                           bool raw) = 0;
    virtual bool SMFindTag(const CSmQueryVFD& query, CSmReplyVFD& reply, CSmStandardResponse& error,
                           bool raw) = 0;
    virtual bool SMFindTag(const CSmQueryPhysicalDevice& query, CSmReplyPhysicalDevice& reply,
                           CSmStandardResponse& error, bool raw) = 0;
};

// Runs the commands as FMS reads and writes.
class CFFCommunicationService : public CCommunicationService, public IFFCommunication
{
public:
    using CCommunicationService::CCommunicationService;

    // Nothing is sent before.
    void SetBaseLibraryInterfaces(const CBaseLibraryInterfaces& interfaces) override;

    void ExecuteReadCommand(CCommandIdentifier identifier) override;
    void ExecuteWriteCommand(CCommandIdentifier identifier) override;
    void ExecuteCommand(CCommandIdentifier identifier) override;

    bool FMSStatus(const _bstr_t& vfdTag, long& logicalStatus, long& physicalStatus, CFmsServiceError& error,
                   bool raw) override;
    bool FMSIdentify(const _bstr_t& vfdTag, _bstr_t& vendor, _bstr_t& modelName, _bstr_t& revision,
                     CFmsServiceError& error, bool raw) override;
    bool FMSReadFromMIB(WORD objectIndex, _bstr_t& octets, CFmsServiceError& error) override;
    bool FMSReadFromMIB(WORD objectIndex, BYTE subIndex, _bstr_t& octets, CFmsServiceError& error) override;
    bool FMSGetOd(const _bstr_t& vfdTag, bool allAttributes, bool startFlag, GetOdIndexKind kind, DWORD index,
                  bool& moreFollows, BYTE& numberOfObjectDescriptions, _bstr_t& objectDescriptions,
                  CFmsServiceError& error, bool raw) override;
    bool SMIdentify(CSmIdentifyResponse& response, CSmStandardResponse& error, bool raw) override;
    bool SMFindTag(const CSmQueryFB& query, CSmReplyFB& reply, CSmStandardResponse& error, bool raw) override;
    bool SMFindTag(const CSmQueryVFD& query, CSmReplyVFD& reply, CSmStandardResponse& error,
                   bool raw) override;
    bool SMFindTag(const CSmQueryPhysicalDevice& query, CSmReplyPhysicalDevice& reply,
                   CSmStandardResponse& error, bool raw) override;

private:
    template <class Service>
    bool PassOn(const CLocation& here, Service service);
    template <class Query, class Reply>
    bool FindTag(const Query& query, Reply& reply, CSmStandardResponse& error, bool raw);
    bool PublishAnswer(long notification, const _bstr_t& answer) const;

    void ForgetItems(const CFFCommand& command);
    void PassLossIfConnected(const _bstr_t& vfdTag, WORD objectIndex, BYTE subIndex);
    // False when the device refuses.
    bool ReadObject(const CLocation& here, const CFFCommand& command, CFmsServiceError& error);
    bool RequestObject(const CFFCommand& command, _bstr_t& octets, CFmsServiceError& error);
    void TakeAnswer(const CFFCommand& command, const _bstr_t& octets);
    bool WriteObject(const CLocation& here, const CFFCommand& command, CFmsServiceError& error);
    [[noreturn]] void ThrowServiceError(const CLocation& here, const CFFCommand& command,
                                        const CErrorInfo& error) const;

    CFFH1AccessSynchron* m_h1Access = nullptr;
    IDTMStatus* m_dtmStatus = nullptr;
    IDataSetPublisher* m_publisher = nullptr;
};
