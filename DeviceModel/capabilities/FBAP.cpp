#include "DeviceModel/capabilities/FBAP.h"

#include "DeviceModel/capabilities/StringUtilitiesTmp.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/StringUtilities.h"

namespace
{
// "Channel3=..." sets both text and number.
bool ReadChannel(std::wstring_view line, CffValue& value)
{
    std::wstring_view key, text;
    if (!CStringHelper::SplitAt(line, L"=", key, text)) return false;
    value.number = CConversions::to_ushort(ToBstr(key.substr(std::size(L"Channel") - 1)), 10);
    return ReadText(line, value);
}

constexpr CffKey OdDirectoryKeys[] = {
    {L"OdIndexForStartingActionObject",                    ReadUInt16},
    {L"NumberOfActionObjects",                             ReadUInt16},
    {L"OdIndexOfTheStartingLinkObjectInTheVfd",            ReadUInt16},
    {L"NumberOfLinkObjectsInTheVfd",                       ReadUInt16},
    {L"OdIndexOfTheStartingAlertObjectInTheVfd",           ReadUInt16},
    {L"NumberOfAlertObjectsInTheVfd",                      ReadUInt16},
    {L"OdIndexOfTheStartingTrendObjectInTheVfd",           ReadUInt16},
    {L"NumberOfTrendObjectsInTheVfd",                      ReadUInt16},
    {L"OdIndexOfTheStartingDomainObjectInTheVfd",          ReadUInt16},
    {L"NumberOfDomainObjectsInTheVfd",                     ReadUInt16},
    {L"DirectoryIndexForTheResourceBlock",                 ReadUInt16},
    {L"NumberOfResourceBlocksInTheVfd",                    ReadUInt16},
    {L"DirectoryIndexForTheFirstTransducerBlockPointer",   ReadUInt16},
    {L"NumberOfTransducerBlocksInTheVfd",                  ReadUInt16},
    {L"DirectoryIndexForTheFirstFunctionBlockPointer",     ReadUInt16},
    {L"NumberOfFunctionBlocksInTheVfd",                    ReadUInt16},
    {L"DirectoryRevisionNumber",                           ReadUInt16},
    {L"NumberOfDirectoryObjects",                          ReadUInt16},
    {L"TotalNumberOfDirectoryEntries",                     ReadUInt16},
    {L"DirectoryIndexOfFirstCompositeListReference",       ReadUInt16},
    {L"NumberOfCompositeListReference",                    ReadUInt16},
    {L"ODIndexOfTheStartingMVCObjectInTheVFD",             ReadUInt16},
    {L"NumberOfMVCObjectsInTheVFD",                        ReadUInt16},
    {L"ODIndexOfTheStartingMVCVariableListObjectInTheVFD", ReadUInt16},
    {L"NumberOfMVCVariableListObjectsInTheVFD",            ReadUInt16},
};

constexpr CffKey ChannelKeys[] = {
    {L"Channel", ReadChannel},
};

constexpr CffKey ResourceBlockKeys[] = {
    {L"MANUFAC_ID",  ReadUInt32},
    {L"DEV_TYPE",    ReadUInt16},
    {L"DD_REV",      ReadUInt8 },
    {L"DEV_REV",     ReadUInt8 },
    {L"DD_RESOURCE", ReadText  },
    {L"HARD_TYPES",  ReadUInt16},
    {L"FEATURES",    ReadUInt16},
    {L"CYCLE_TYPES", ReadUInt16},
    {L"MIN_CYCLE_T", ReadUInt32},
    {L"MEMORY_SIZE", ReadUInt16},
    {L"NV_CYCLE_T",  ReadUInt32},
    {L"MAX_NOTIFY",  ReadUInt8 },
    {L"ITK_VER",     ReadUInt16},
};

constexpr CffKey BlockKeys[] = {
    {L"BLOCK_TYPE",       ReadRawText},
    {L"Block_Index",      ReadUInt16 },
    {L"Number_View_4",    ReadUInt16 },
    {L"Number_View_3",    ReadUInt16 },
    {L"Views_Index",      ReadUInt16 },
    {L"Profile_Revision", ReadUInt16 },
    {L"Profile",          ReadUInt16 },
    {L"Num_Of_Parms",     ReadUInt16 },
    {L"DD_Item",          ReadUInt32 },
    {L"Execution_Time",   ReadUInt16 },
};
}  // namespace

CVfdOdDirectory::CVfdOdDirectory() : CNumberedCffSection(OdDirectoryKeys, BadValues::AreSkipped) {}

CVfdChannels::CVfdChannels() : CNumberedCffSection(ChannelKeys) {}

CVfdResourceBlockDefaults::CVfdResourceBlockDefaults()
    : CNumberedCffSection(ResourceBlockKeys, BadValues::AreSkipped)
{
}

CPermanentBlock::CPermanentBlock() : CCffSection(L"[VFD", BlockKeys) {}

std::optional<CPermanentBlock::Id> CPermanentBlock::FindId(std::wstring_view line)
{
    const auto number = [&]
    {
        const std::wstring_view header = CStringUtilitiesTmp::TrimRight(line);
        return CConversions::to_byte(ToBstr(CStringUtilitiesTmp::Substring(header, header.size() - 2, 1)),
                                     10);
    };
    if (CStringUtilitiesTmp::Contains(line, L"Resource")) return Id{CffResourceBlock, 1};
    if (CStringUtilitiesTmp::Contains(line, L"Function")) return Id{CffFunctionBlock, number()};
    if (CStringUtilitiesTmp::Contains(line, L"Transducer")) return Id{CffTransducerBlock, number()};
    return std::nullopt;
}

bool CPermanentBlock::ParseHeader(std::wstring_view line)
{
    const std::optional<Id> id = FindId(line);
    if (!id || !CStringUtilitiesTmp::Contains(line, L"Block")) return false;
    m_type = id->type;
    return true;
}
