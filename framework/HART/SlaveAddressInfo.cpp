/*
 * Reads a HART slave address from a BusInformation document, keeps it as text and writes it back
 * as a SlaveAddress element. The access attributes are left to the base class, which also
 * completes the element and builds the node.
 */
#include "framework/HART/SlaveAddressInfo.h"

#include "framework/FF/FFH1XMLBuilder.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"

void CSlaveAddressInfo::Parse(const _bstr_t& text)
{
    const auto parse = [&]
    {
        const IXMLDOMDocument2Ptr document = LoadXml(text);
        const IXMLDOMNodePtr element = SelectNode(document, L"//BusInformation/SlaveAddress");
        if (!element) return;

        m_slaveAddress =
            CXMLUtilities::GetNodeValue(document, L"//BusInformation/SlaveAddress/@slaveAddress", true);
        CConversions::to_ulong(m_slaveAddress, 10);  // refuses what is no number; the text stays as written
        ReadAccess(element);
    };
    // The lambda returns early when the element is missing, so old values must be gone before it
    // runs.
    Clear();
    Convert("CSlaveAddressInfo::Parse", parse);
    SetDirty();
}

_bstr_t CSlaveAddressInfo::WriteBusInformation() const
{
    // The start tag is left open here; Complete has to finish it.
    return Complete(FillRequestForm(L"<SlaveAddress slaveAddress='$' ", {m_slaveAddress}));
}

bool CSlaveAddressInfo::IsEqual(const CBusInformation& other) const
{
    const auto compare = [&] {
        // Compares text, so 05 and 5 differ. The cast throws for information of another bus, which
        // GuardResult turns into false.
        return ToView(dynamic_cast<const CSlaveAddressInfo&>(other).m_slaveAddress) == ToView(m_slaveAddress);
    };
    return GuardResult("", false, compare);
}

std::unique_ptr<CBusInformation> CSlaveAddressInfo::Clone() const
{
    return std::make_unique<CSlaveAddressInfo>(*this);
}

IXMLDOMNodePtr CSlaveAddressInfo::GetClonedNode() const
{
    return Convert("CSlaveAddressInfo::GetClonedNode", [&] { return MakeNode(); });
}

void CSlaveAddressInfo::Clear()
{
    m_slaveAddress = L"";
    ClearAccess();
}
