#include "DeviceModel/parameters/WriteSingleArrayElementDTMHelper.h"

#include "framework/foundation/Conversions.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"

CWriteSingleArrayElementDTMHelper::CWriteSingleArrayElementDTMHelper(const _bstr_t& request)
{
    const IXMLDOMDocument2Ptr document = LoadXml(request);
    const IXMLDOMNodePtr element = SelectNode(document, L"WriteSingleArrayElement");
    if (!element) return;
    m_arrayId = CConversions::to_ulong(CXMLUtilities::GetNodeValue(element, L"./@arrayID", true), 10);
    m_elementIndex =
        CConversions::to_ushort(CXMLUtilities::GetNodeValue(element, L"./@elementIndex", true), 10);
}
