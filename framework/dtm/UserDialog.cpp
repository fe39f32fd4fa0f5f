#include "framework/dtm/UserDialog.h"

#include "framework/dtm/ContainerServices.h"
#include "framework/foundation/FdtEnumerations.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"

void CUserDialog::ShowDialog(long type, const _bstr_t& title, const _bstr_t& text)
{
    Ask(type, title, text, ButtonsOk, DefaultOk);
}

long CUserDialog::ShowDialog(long type, const _bstr_t& title, const _bstr_t& text, long buttons,
                             long defaultButton)
{
    return GuardResult("CUserDialog::ShowDialog", static_cast<long>(AnswerNone),
                       [&]
                       {
                           const _bstr_t answer = Ask(type, title, text, buttons, defaultButton);
                           const IXMLDOMDocument2Ptr document = LoadXml(answer);
                           return StringToMessageButton(
                               CXMLUtilities::GetNodeValue(document, L"//@resultMessage", true));
                       });
}

_bstr_t CUserDialog::Ask(long type, const _bstr_t& title, const _bstr_t& text, long buttons,
                         long defaultButton)
{
    const IXMLDOMDocument2Ptr document =
        LoadXml(L"<?xml version='1.0'?>"
                L"<FDT xmlns='x-schema:FDTUserMessageSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml'>"
                L"<FDTUserMessage messageType='' messageButtons='' messageDefault='' title=''>"
                L"<TextLine fdt:string=''/></FDTUserMessage></FDT>");
    const IXMLDOMNodePtr message = SelectNode(document, L"//FDTUserMessage");
    CXMLUtilities::SetAttribute(message, L"messageType", _variant_t(MessageTypeToString(type)));
    CXMLUtilities::SetAttribute(message, L"messageButtons", _variant_t(MessageButtonsToString(buttons)));
    CXMLUtilities::SetAttribute(message, L"messageDefault", _variant_t(MessageButtonToString(defaultButton)));
    CXMLUtilities::SetAttribute(message, L"title", _variant_t(title));
    CXMLUtilities::SetAttributeValue(message, L"TextLine", L"fdt:string", text);

    const _bstr_t request = GetXml(document);
    GetXMLLoader().Validate(L"CUserDialog::ShowDialog", request, true);
    return m_containerServices.UserDialog(request);
}
