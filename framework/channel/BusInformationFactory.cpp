/*
 * Makes an empty or preset bus information object for a bus category. Profibus and HART have
 * classes of their own; other categories are looked up among the registered prototypes.
 */
#include "framework/channel/BusInformationFactory.h"

#include "framework/HART/SlaveAddressInfo.h"
#include "framework/Profibus/MasterSlaveBusInfo.h"
#include "framework/foundation/StringUtilities.h"

std::map<std::wstring, std::unique_ptr<CBusInformation>> BusInfoPrototypes;

const CBusInformation* FindBusInfoPrototype(const _bstr_t& busCategory)
{
    const auto found = BusInfoPrototypes.find(std::wstring(ToView(busCategory)));
    return found == BusInfoPrototypes.end() ? nullptr : found->second.get();
}

std::unique_ptr<CBusInformation> CreateBusInformation(const _bstr_t& busCategory)
{
    // The built-in categories are tested first, so a prototype registered under the same text is
    // not used here.
    if (CStringUtilities::IsEqual(busCategory, ProfibusBusCategory, true))
        return std::make_unique<CMasterSlaveBusInfo>();
    if (CStringUtilities::IsEqual(busCategory, HartBusCategory, true))
        return std::make_unique<CSlaveAddressInfo>();

    const CBusInformation* const prototype = FindBusInfoPrototype(busCategory);
    // The map keeps its prototype; the caller owns the clone and may change it freely.
    return prototype ? prototype->Clone() : nullptr;
}
