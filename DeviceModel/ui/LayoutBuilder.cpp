/*
 * Loads a layout file once and then answers each request with a translated copy of the element
 * that fits the ProgID.
 */
#include "DeviceModel/ui/LayoutBuilder.h"

#include "DeviceModel/ui/UIService.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"

void CLayoutBuilder::Load(const _bstr_t& path)
{
    const CLocation here = "CLayoutBuilder::Load";
    // The member is assigned before the check, so a failed load leaves no usable document behind.
    m_document =
        Convert(here, [&] { return GetXMLLoader().LoadFromFile(path, true, GetNullNamespaceManager()); });
    if (!m_document)
        throw CBaseException(here, GetLanguageText(L"ID_ERROR_NOPUILAYOUTFILE") + L" (" + path + L")", {});
}

_bstr_t CLayoutBuilder::GetLayoutDescription(const _bstr_t& progId) const
{
    IXMLDOMNodePtr layout = SelectNodeByAttribute(m_document, L"//UILayoutDescription", L"progId", progId);
    // An exact match on progId goes first; the element without the attribute is only the fallback.
    if (!layout) layout = SelectNode(m_document, L"//UILayoutDescription[not(@progId)]");
    if (!layout) return EmptyLayout;

    // Translation changes attribute values in place, so it must not touch m_document.
    const IXMLDOMDocument2Ptr copy = LoadXml(GetXml(layout));  // the keys stay for the next language
    CTranslator::TranslateAttributeValues(copy);
    return GetXml(copy);
}
