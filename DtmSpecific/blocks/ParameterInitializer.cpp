#include "DtmSpecific/blocks/ParameterInitializer.h"

#include "DeviceModel/commands/CommandData.h"
#include "DeviceModel/parameters/VirtualMemory.h"
#include "DtmSpecific/blocks/FFBlockParameterInitializer.h"
#include "DtmSpecific/blocks/Records.h"
#include "DtmSpecific/ids/MethodIds.h"
#include "DtmSpecific/relations/ModeRelations.h"

using namespace BlockTables;

namespace
{
constexpr CPossibleEnumValue FailureBits[] = {
    {0x80, L"zet_status_failures_128_BitEnumDescr", L"zet_status_failures_128_BitEnumHelp", 7},
    {0x08, L"zet_status_failures_8_BitEnumDescr",   L"zet_status_failures_8_BitEnumHelp",   7},
    {0x04, L"zet_status_failures_4_BitEnumDescr",   L"zet_status_failures_4_BitEnumHelp",   7},
    {0x02, L"zet_status_failures_2_BitEnumDescr",   L"zet_status_failures_2_BitEnumHelp",   7},
    {0x01, L"zet_status_failures_1_BitEnumDescr",   L"zet_status_failures_1_BitEnumHelp",   7},
};

constexpr CPossibleEnumValue FunctionCheckBits[] = {
    {0x00100000, L"zet_status_function_check_1048576_BitEnumDescr", L"zet_status_function_check_1048576_BitEnumHelp", 6},
    {0x00200000, L"zet_status_function_check_2097152_BitEnumDescr", L"zet_status_function_check_2097152_BitEnumHelp", 6},
    {0x00400000, L"zet_status_function_check_4194304_BitEnumDescr", L"zet_status_function_check_4194304_BitEnumHelp", 6},
    {0x00002000, L"zet_status_function_check_8192_BitEnumDescr",    L"zet_status_function_check_8192_BitEnumHelp",    6},
    {0x00001000, L"zet_status_function_check_4096_BitEnumDescr",    L"zet_status_function_check_4096_BitEnumHelp",    6},
    {0x00000100, L"zet_status_function_check_256_BitEnumDescr",     L"zet_status_function_check_256_BitEnumHelp",     6},
};

constexpr CPossibleEnumValue OutOfSpecificationBits[] = {
    {0x0200, L"zet_status_out_of_spec_512_BitEnumDescr",   L"zet_status_out_of_spec_512_BitEnumHelp",   5},
    {0x8000, L"zet_status_out_of_spec_32768_BitEnumDescr", L"zet_status_out_of_spec_32768_BitEnumHelp", 5},
};

constexpr CPossibleEnumValue SecondTargetModeValues[] = {
    {0x10, L"mode_automatic",      L"mode_automatic_help"     },
    {0x04, L"mode_locked",         L"mode_locked_help"        },
    {0x01, L"mode_out_of_service", L"mode_out_of_service_help"},
};

constexpr CPossibleEnumValue ModeBits[] = {
    {0x01, L"mode_remote_output",  L"mode_remote_output_help" },
    {0x02, L"mode_remote_cascade", L"mode_remote_cascade_help"},
    {0x04, L"mode_cascade",        L"mode_cascade_help"       },
    {0x08, L"mode_automatic",      L"mode_automatic_help"     },
    {0x10, L"mode_manual",         L"mode_manual"             },
    {0x20, L"mode_locked",         L"mode_locked_help"        },
    {0x40, L"mode_initialization", L"mode_initialization_help"},
    {0x80, L"mode_out_of_service", L"mode_out_of_service_help"},
};

constexpr CPossibleEnumValue PermittedModeBits[] = {
    {0x01, L"permitted_remote_output",  L"permitted_remote_output_help" },
    {0x02, L"permitted_remote_cascade", L"permitted_remote_cascade_help"},
    {0x04, L"permitted_cascade",        L"permitted_cascade_help"       },
    {0x08, L"permitted_automatic",      L"permitted_automatic_help"     },
    {0x10, L"permitted_manual",         L"permitted_manual_help"        },
    {0x20, L"permitted_locked",         L"permitted_locked_help"        },
    {0x40, L"permitted_initialization", L"permitted_initialization_help"},
    {0x80, L"permitted_out_of_service", L"permitted_out_of_service_help"},
};

constexpr auto DeviceItems = Rows({
    {0x000001, L"PD_TAG_PARAMETER_ID",       EFFVisible, ParameterHandlingRead, L"PDTagParameter_Label",            L"PD_Tag_Help",            L"", {.length = 32}                                                                      },
    {0x000002, L"DEVICE_ID_PARAMETER_ID",    EFFVisible, ParameterHandlingRead, L"DeviceIDParameter_Label",         L"DeviceIDParameter_Help", L"", {.length = 32}                                                                      },
    {0x000000, L"NodeIDParameter",           EUInt8,     ParameterHandlingNone, L"NodeAddressParameter_Label",      L"NodeIDParameter_Help",   L"", {.dynamic = false, .range = AnyUInt8, .displayFormat = L"%#2X", .defaultValue = 128}},
    {0x000006, L"NodeIDParameter2",          EUInt8,     ParameterHandlingRead, L"NodeAddressParameter2_Label",     L"NodeIDParameter2_Help",  L"", {.range = AnyUInt8, .displayFormat = L"%#2X", .defaultValue = 128}                  },
    {0x000003, L"zet_status_failures",       EBitEnum32, ParameterHandlingRead, L"zet_status_failures_Label",       L"",                       L"", {.refreshing = true, .choices = FailureBits, .displayMode = 1}                      },
    {0x000004, L"zet_status_function_check", EBitEnum32, ParameterHandlingRead, L"zet_status_function_check_Label", L"",                       L"", {.refreshing = true, .choices = FunctionCheckBits, .displayMode = 1}                },
    {0x000005, L"zet_status_out_of_spec",    EBitEnum32, ParameterHandlingRead, L"zet_status_out_of_spec_Label",    L"",                       L"", {.refreshing = true, .choices = OutOfSpecificationBits, .displayMode = 1}           },
});

constexpr auto SecondTarget = Rows({
    {0x105077, L"TARGET2", EEnum8, ParameterHandlingBoth, L"target_mode", L"target_mode_help", L"blank", {.choices = SecondTargetModeValues, .postWriteAction = MethodIds::TransducerTarget2Written}},
});

// The modes once more, as bits. The audit trail gives them as the device has them.
template <ParameterID PostWriteAction = 0>
constexpr auto Modes = Rows({
    {0x073, L"TARGET",    EBitEnum8, ParameterHandlingBoth, L"target_mode",    L"target_mode_help",    L"blank", {.choices = ModeBits, .findRefusal = FindTargetModeRefusal, .getAuditNumber = ReverseBitsOfOctet, .postWriteAction = PostWriteAction}},
    {0x074, L"ACTUAL",    EBitEnum8, ParameterHandlingRead, L"actual_mode",    L"actual_mode_help",    L"blank", {.choices = ModeBits}                                                                                                                },
    {0x075, L"PERMITTED", EBitEnum8, ParameterHandlingBoth, L"permitted_mode", L"permitted_mode_help", L"blank", {.choices = PermittedModeBits, .getAuditNumber = ReverseBitsOfOctet}                                                                 },
    {0x076, L"NORMAL",    EBitEnum8, ParameterHandlingBoth, L"normal_mode",    L"normal_mode_help",    L"blank", {.choices = ModeBits, .getAuditNumber = ReverseBitsOfOctet}                                                                          },
});

constexpr ParameterGroup Groups[] = {
    {0x07000000, DeviceItems,                                    L""                     },
    {0x01000000, SecondTarget,                                   L"BLOCK_LEVEL_NAME_AOTB"},
    {0x05105000, Modes<>,                                        L"BLOCK_LEVEL_NAME_AO"  },
    {0x04105000, Modes<>,                                        L"BLOCK_LEVEL_NAME_PID1"},
    {0x06105000, Modes<>,                                        L"BLOCK_LEVEL_NAME_PID2"},
    {0x03105000, Modes<>,                                        L"BLOCK_LEVEL_NAME_RB"  },
    {0x01105000, Modes<MethodIds::TransducerTargetBitsWritten>,  L"BLOCK_LEVEL_NAME_AOTB"},
    {0x02105000, Modes<MethodIds::DiagnosticsTargetBitsWritten>, L"BLOCK_LEVEL_NAME_DIAG"},
};

constexpr BlockTable DeviceTable{0, Joined<Groups>};
constexpr size_t StoredLayoutSize = 2943;  // octets
}  // namespace

void CParameterInitializer::Initialize()
{
    CFFBlockParameterInitializerqerit_ao_xd_block(m_store, m_commonServices, m_operations).Initialize();
    CFFBlockParameterInitializerqerit_diag_block(m_store, m_commonServices, m_operations).Initialize();
    CFFBlockParameterInitializer__resource_block_2(m_store, m_commonServices, m_operations).Initialize();
    CFFBlockParameterInitializer__proportional_integral_derivative_block(m_store, m_commonServices, m_operations).Initialize();
    CFFBlockParameterInitializer__analog_output_block(m_store, m_commonServices, m_operations).Initialize();
    CFFBlockParameterInitializer__proportional_integral_derivative_block2(m_store, m_commonServices, m_operations).Initialize();
    Run(DeviceTable, "CParameterInitializer::Initialize");
}

bool HasStoredLayout(const IVirtualMemory& store)
{
    return store.GetImage(MainImage)->GetSize() == StoredLayoutSize;
}
