/*
 * Reads objects of the device's management information into a store of parameters, from which the
 * MIB objects take their items. An ordinary read registers a temporary command for the object,
 * executes it and commits the new values; without the commit, the store returns to its former
 * state. The description of the dictionary comes through a service of its own, and its octets are
 * then decoded with such a command. Raw objects and the token hold times bypass the store
 * altogether.
 */
#include "DeviceModel/management/FFMIBCache.h"

#include <algorithm>

#include "DeviceModel/commands/FFCommunicationService.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "framework/foundation/BaseException.h"
#include "framework/foundation/Conversions.h"

namespace
{
using enum MIBObjectId;

constexpr WORD DictionaryIndex = 0;  // its description is that of the whole dictionary
// Filled by ReadObjectDescription and fetched by GetODDescriptionItem35.
constexpr ParameterID FirstIndexItem = 35;

struct ReadCommand
{
    MIBObjectId object;
    DWORD id;  // apart from those of the device's command table
};
// Every object that is handed to CObjectRead needs a row here, as the lookup expects to find one.
// The ids have to differ, because a command is removed by its id.
constexpr ReadCommand ReadCommands[] = {
    {ODObjectDescription,             0x1100000},
    {VcrListControlVariable,          0x1100003},
    {VcrListCharacteristics,          0x1100004},
    {VcrStaticEntry,                  0x1100005},
    {VcrDynamicEntry,                 0x1100006},
    {VcrStatisticsEntry,              0x1100007},
    {DlmeBasicInfo,                   0x1100009},
    {DlmeBasicStatistics,             0x110000A},
    {PrimaryLinkMasterFlagVariable,   0x110000C},
    {LiveListStatusArray,             0x110000D},
    {BootOperatFunctionalClass,       0x110000F},
    {DlmeLinkMasterInfo,              0x1100010},
    {DlmeLinkSettings,                0x1100011},
    {DlmeLinkMasterStatistics,        0x1100012},
    {LastValues,                      0x1100013},
    {LinkScheduleActivation,          0x1100014},
    {LinkScheduleListCharacteristics, 0x1100015},
    {ScheduleDescriptor,              0x1100016},
    {ChannelStates,                   0x1100017},
    {PlmeBasicInfo,                   0x1100019},
    {MmeWireStatistics,               0x110001A},
    {CurrentTime,                     0x110001B},
    {TimeLastReceived,                0x110001C},
    {DeviceId,                        0x110001D},
    {PdTag,                           0x110001E},
    {FbStartEntry,                    0x110001F},
};

// One read of an object. Its command exists for as long as it does, and unless it is committed the store gets
// its values back: a short answer has filled the first items by the time it fails.
class CObjectRead
{
public:
    CObjectRead(CCommandStore& commands, CVirtualMemory& store, MIBObjectId object, WORD index)
        : m_commands(commands), m_store(store),
          m_commandId(std::ranges::find(ReadCommands, object, &ReadCommand::object)->id)
    {
        // Taken before anything can change the store. It covers the whole image and not just the
        // items of this object.
        m_store.CopyImageTo(m_valuesBefore);
        CFFCommand command(m_commandId, ManagementVfdTag, index, CommandAccess::Read);
        for (const ParameterID item : GetReadItems(object)) command.AddReadItem(item);
        m_commands.AddCommand(std::move(command));
    }
    // A copy would remove the command and put back the values a second time.
    CObjectRead(const CObjectRead&) = delete;
    CObjectRead& operator=(const CObjectRead&) = delete;
    ~CObjectRead()
    {
        // Runs after a success as well as during an exception, so no command outlives its read.
        m_commands.RemoveCommand(m_commandId);
        if (!m_isCommitted) m_store.CopyImageFrom(m_valuesBefore);
    }

    CCommandIdentifier GetCommand() const { return m_commandId; }
    // To be called last, once the answer has been taken over completely; from then on the
    // destructor keeps the new values.
    void Commit() { m_isCommitted = true; }

private:
    CCommandStore& m_commands;
    CVirtualMemory& m_store;
    const DWORD m_commandId;
    CBinaryBuffer m_valuesBefore;
    bool m_isCommitted = false;
};
}  // namespace

// The store gets the address of the image and the factory that of the store, so the order in which
// the header declares them has to stay.
CFFMIBCache::CFFMIBCache(ICommonServices& commonServices, CFFCommunicationService& communication)
    : m_communication(communication),
      m_store(&m_image, &commonServices, L"ManagementInformationBaseParameters", true),
      m_factory(&m_store, &commonServices)
{
}

void CFFMIBCache::Read(MIBObjectId object, WORD index)
{
    // If the execution throws, Commit is not reached and the destructor restores the store.
    CObjectRead read(m_communication.GetCommandAssembler(), m_store, object, index);
    m_communication.ExecuteCommand(read.GetCommand());
    read.Commit();
}

void CFFMIBCache::ReadObjectDescription()
{
    constexpr bool AllAttributes = true, StartFlag = false, Raw = false;
    bool moreFollows = false;
    BYTE count = 0;
    _bstr_t octets;
    CFmsServiceError error;
    // Asked for before the CObjectRead exists: a refusal throws while the store is still
    // untouched.
    if (!m_communication.FMSGetOd(ManagementVfdTag, AllAttributes, StartFlag, GetOdIndexKind::Index,
                                  DictionaryIndex, moreFollows, count, octets, error, Raw))
        throw CBaseException("CFFMIBCache::ReadObjectDescription", ErrorReadFailed);

    CCommandAssembler& assembler = m_communication.GetCommandAssembler();
    CObjectRead read(assembler, m_store, ODObjectDescription, DictionaryIndex);
    // The command is never executed here. It only tells the assembler how to spread the octets
    // over the items.
    assembler.AnalyseHexStringByteArray(octets, read.GetCommand());
    read.Commit();
}

void CFFMIBCache::ReadMaxTokenHoldTime(WORD index)
{
    for (BYTE element = 0; element < CFFMaxTokenHoldTime::ElementCount; ++element)
    {
        // Declared inside the loop, so that a refused element cannot take over the octets of the
        // one before. Elements count from 1 on the device and from 0 here: element 0 is requested
        // as 1.
        _bstr_t octets;
        CFmsServiceError error;
        m_communication.FMSReadFromMIB(index, element + 1, octets, error);
        if (!octets.length()) continue;
        m_networkMIB.GetMaxTokenHoldTime().SetElement(element, CConversions::to_byte_array(octets, false));
    }
}

_bstr_t CFFMIBCache::ReadRawObject(WORD index)
{
    _bstr_t octets = L"";
    CFmsServiceError error;
    m_communication.FMSReadFromMIB(index, octets, error);
    return octets;
}

_bstr_t CFFMIBCache::ReadObjectAfterDirectory()
{
    // The description has to be read first, as it supplies the index: if the dictionary's first
    // object is 256, object 257 is read. A failure here throws, whereas a refusal of the object
    // itself gives no octets.
    ReadObjectDescription();
    return ReadRawObject(GetODDescriptionItem35() + 1);
}

WORD CFFMIBCache::GetODDescriptionItem35() const
{
    // Taken from the store without a request, so it is valid only after ReadObjectDescription has
    // succeeded.
    return m_store.GetPrimitiveParameter(FirstIndexItem)->GetValueWrapper()->GetUInt16();
}
