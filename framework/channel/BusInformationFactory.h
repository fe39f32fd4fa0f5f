#pragma once

#include <map>
#include <memory>
#include <string>

#include "framework/dtm/BusInformation.h"

// Bus categories, as FDT documents write them.
constexpr wchar_t HartBusCategory[] = L"036D1498-387B-11D4-86E1-00E0987270B9";
constexpr wchar_t ProfibusBusCategory[] = L"036D1499-387B-11D4-86E1-00E0987270B9";

// The forms of further buses, by the exact text of their category. Not locked: whoever adds one does so
// before the first DTM exists. They end when the library is unloaded.
extern std::map<std::wstring, std::unique_ptr<CBusInformation>> BusInfoPrototypes;

const CBusInformation* FindBusInfoPrototype(const _bstr_t& busCategory);  // or null

std::unique_ptr<CBusInformation> CreateBusInformation(const _bstr_t& busCategory);  // null for an unknown one
