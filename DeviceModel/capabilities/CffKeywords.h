#pragma once

#include <optional>
#include <string_view>

#include "platform/com/Com.h"

// The keywords of a capabilities file as the numbers that they stand for, or nothing for an unknown one. A
// value can be a sum of several: "QUB+SERVER".
std::optional<DWORD> FileTypeFromString(std::wstring_view keyword);
std::optional<DWORD> SmSupportFromString(std::wstring_view keyword);
std::optional<DWORD> TimelinessClassFromString(std::wstring_view keyword);
std::optional<DWORD> SdapFromString(std::wstring_view keyword);
std::optional<DWORD> ResidualActivityFromString(std::wstring_view keyword);
std::optional<DWORD> ArTypeAndRoleFromString(std::wstring_view keyword);
std::optional<DWORD> CommSubClassFromString(std::wstring_view keyword);
std::optional<DWORD> CommClassFromString(std::wstring_view keyword);
std::optional<DWORD> PowerModeFromString(std::wstring_view keyword);
std::optional<DWORD> InterfaceModeFromString(std::wstring_view keyword);
std::optional<DWORD> DeviceClassFromString(std::wstring_view keyword);
std::optional<DWORD> AgentFunctionsFromString(std::wstring_view keyword);
std::optional<DWORD> FmsFeaturesFromString(std::wstring_view keyword);
std::optional<DWORD> DlcepDeliveryFeaturesFromString(std::wstring_view keyword);
std::optional<DWORD> ArTypesAndRolesFromString(std::wstring_view keyword);

const wchar_t* FreeAddressText();  // stands for the address 0
