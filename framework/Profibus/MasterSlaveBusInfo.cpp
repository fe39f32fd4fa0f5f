/*
 * Reads the bus address and the master's configuration part from a BusInformation document and
 * writes them back as a MasterSlaveBus element. The address is kept as decimal text and becomes a
 * byte only in GetBusAddress, on which IsEqual relies.
 */
#include "framework/Profibus/MasterSlaveBusInfo.h"

#include "framework/FF/FFH1XMLBuilder.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"

void CMasterSlaveBusInfo::Parse(const _bstr_t& text)
{
    const auto parse = [&]
    {
        const IXMLDOMDocument2Ptr document = LoadXml(text);
        // Only the outer element is tested here, so a document without bus information ends with
        // the fields as Clear left them.
        if (!SelectNode(document, L"//BusInformation")) return;

        m_busAddress =
            CXMLUtilities::GetNodeValue(document, L"//BusInformation/MasterSlaveBus/@busAddress", true);
        // Brings the number into one form: 007 becomes 7. The byte range is not tested here, so
        // 300 is stored and only GetBusAddress refuses it.
        m_busAddress = CConversions::ulong_to_bstr(CConversions::to_ulong(m_busAddress, 10));
        m_configurationPart = CXMLUtilities::GetNodeValue(
            document, L"//BusInformation/MasterSlaveBus/@busMasterConfigurationPart", true);
        ReadAccess(SelectNode(document, L"//BusInformation/MasterSlaveBus"));
    };
    Clear();
    Convert("CMasterSlaveBusInfo::Parse", parse);
    SetDirty();
}

_bstr_t CMasterSlaveBusInfo::WriteBusInformation() const
{
    return Complete(FillRequestForm(L"<MasterSlaveBus busAddress='$' busMasterConfigurationPart='$' ",
                                    {m_busAddress, m_configurationPart}));
}

bool CMasterSlaveBusInfo::IsEqual(const CBusInformation& other) const
{
    const auto compare = [&]
    {
        const auto& bus = dynamic_cast<const CMasterSlaveBusInfo&>(other);
        // Addresses are compared as numbers, the configuration part as text. An address that
        // GetBusAddress refuses makes the result false, even if both objects hold the same one.
        return bus.GetBusAddress() == GetBusAddress() &&
               ToView(bus.m_configurationPart) == ToView(m_configurationPart);
    };
    return GuardResult("", false, compare);
}

std::unique_ptr<CBusInformation> CMasterSlaveBusInfo::Clone() const
{
    return std::make_unique<CMasterSlaveBusInfo>(*this);
}

IXMLDOMNodePtr CMasterSlaveBusInfo::GetClonedNode() const
{
    return Convert("CMasterSlaveBusInfo::GetNode", [&] { return MakeNode(); });
}

BYTE CMasterSlaveBusInfo::GetBusAddress() const
{
    return Convert("CMasterSlaveBusInfo::GetBusAddress",
                   [&] { return CConversions::bstr_to_byte(m_busAddress, 10); });
}

void CMasterSlaveBusInfo::Clear()
{
    // An empty address means none: GetBusAddress throws until a Parse has filled it.
    m_busAddress = m_configurationPart = L"";
    ClearAccess();
}
