/*
 * Turns documents into an older form by running tables of steps over them. Each document method
 * parses its text, Run selects the targets of one step after the other, and Apply changes each
 * target; steps can nest, in which case Apply calls Run again on a smaller part. The text is
 * written back only at the end, so a failure that ends the run leaves the caller's text as it
 * came. Removals and replacements are logged one by one through Change.
 */
#include "framework/documents/XMLTagFilter.h"

#include <algorithm>

#include "framework/FF/DTMStatus.h"
#include "framework/documents/FilterSteps.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/TextFormatter.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"

namespace
{
bool Holds(const FilterCondition& condition, IXMLDOMNode* node)
{
    const IXMLDOMNodePtr found = SelectNode(node, condition.selection);
    // Without values it is enough that something is found. With values only the first match is
    // compared, so a second one with a fitting value does not help.
    if (!found || condition.values.empty()) return found;
    return std::ranges::count(condition.values, ToView(GetNodeValue(found))) > 0;
}

std::vector<IXMLDOMNodePtr> SelectTargets(const FilterStep& step, IXMLDOMNode* node)
{
    std::vector<IXMLDOMNodePtr> targets = SelectNodes(node, step.selection);
    switch (step.take)
    {
    case FilterStep::TheOne:
        targets.resize(1);  // a null node fails its step, and so gets into the log
        break;
    case FilterStep::First:
        if (!targets.empty()) targets.resize(1);
        break;
    case FilterStep::AllButFirst:
        if (!targets.empty()) targets.erase(targets.begin());
        break;
    case FilterStep::InnerFirst:
        // Document order puts parents before children; reversed, each child is rewritten before
        // the copy of its parent is made.
        std::ranges::reverse(targets);
        break;
    case FilterStep::All:
        break;
    }
    // The condition is asked after the choice: with First, when the first match fails it, nothing
    // is taken, and the second is not tried.
    if (step.when)
        std::erase_if(targets, [&](const IXMLDOMNodePtr& target) { return !Holds(*step.when, target); });
    return targets;
}
}  // namespace

void CXMLTagFilterBase::RemoveXMLAttribute(IXMLDOMNode* node, const wchar_t* name,
                                           const wchar_t* documentName, LogLevel level) const
{
    const auto remove = [&]
    {
        CXMLUtilities::RemoveXMLAttribute(node, name);
        return FormatText(L"Removed attribute \"%s\" from node \"%s\" in %s",
                          {name, GetNodeName(node), documentName});
    };
    Change("CXMLTagFilterBase::RemoveXMLAttribute", level, remove);
}

void CXMLTagFilterBase::RemoveXMLElement(IXMLDOMNode* node, const wchar_t* documentName, LogLevel level) const
{
    const auto remove = [&]
    {
        CXMLUtilities::RemoveXMLElement(node);
        return FormatText(L"Removed element \"%s\" from %s", {GetNodeName(node), documentName});
    };
    Change("CXMLTagFilterBase::RemoveXMLElement", level, remove);
}

void CXMLTagFilterBase::ReplaceXMLElement(IXMLDOMNode* oldNode, IXMLDOMNode* newNode,
                                          const wchar_t* documentName, LogLevel level) const
{
    const auto replace = [&]
    {
        CXMLUtilities::ReplaceXMLElement(oldNode, newNode);
        return FormatText(L"Replaced element \"%s\" with \"%s\" from %s",
                          {GetNodeName(oldNode), GetNodeName(newNode), documentName});
    };
    Change("CXMLTagFilterBase::ReplaceXMLElement", level, replace);
}

_bstr_t CXMLTagFilterBase::GetLogContext() const
{
    return m_status.GetInstanceText();
}

void CXMLTagFilterBase::Change(const CLocation& here, LogLevel level,
                               const std::function<_bstr_t()>& change) const
{
    const _bstr_t context = GetLogContext();
    // change() does its work first and returns the text, so a change that throws writes no line
    // claiming success.
    const auto changeAndLog = [&] { GetLogger().Log(level, context, here, change(), {}); };
    Guard(here, changeAndLog, context);
}

void CXMLTagFilter_1_2::FilterParameterDocument(_bstr_t& text) const
{
    FilterDocument("CXMLTagFilter_1_2::FilterParameterDocument", text, ParameterDocumentSteps,
                   L"ParameterDocument");
}

void CXMLTagFilter_1_2::FilterInformationDocument(_bstr_t& text) const
{
    FilterDocument("CXMLTagFilter_1_2::FilterInformationDocument", text, InformationDocumentSteps,
                   L"InformationDocument");
}

void CXMLTagFilter_1_2::FilterFunctionsDocument(_bstr_t& text) const
{
    FilterDocument("CXMLTagFilter_1_2::FilterFunctionsDocument", text, FunctionsDocumentSteps,
                   L"FunctionsDocument");
}

void CXMLTagFilter_1_2::FilterDtmDeviceType(IXMLDOMNode* element) const
{
    if (!element) return;
    // The FilterDeviceType action also comes here, with an element of a document that is being
    // filtered; the changes are made in place.
    const auto filter = [&] { Run(DeviceTypeSteps, element, L"fdt:DtmDeviceType"); };
    Guard("CXMLTagFilter_1_2::FilterDtmDeviceType", filter, GetLogContext());
}

void CXMLTagFilter_1_2::FilterDocument(const CLocation& here, _bstr_t& text, Steps steps,
                                       const wchar_t* documentName) const
{
    const auto filter = [&]
    {
        const IXMLDOMDocument2Ptr document = LoadXml(text);
        Run(steps, document, documentName);
        text = GetXml(document);
    };
    Guard(here, filter, GetLogContext());
}

void CXMLTagFilter_1_2::Run(Steps steps, IXMLDOMNode* node, const wchar_t* documentName) const
{
    // Targets are collected when their step begins, so a step sees what earlier ones have changed,
    // and removing nodes does not disturb the list being walked. The order in the tables thus
    // matters.
    for (const FilterStep& step : steps)
        for (const IXMLDOMNodePtr& target : SelectTargets(step, node)) Apply(step, target, documentName);
}

void CXMLTagFilter_1_2::Apply(const FilterStep& step, IXMLDOMNode* node, const wchar_t* documentName) const
{
    switch (step.action)
    {
    case FilterStep::Action::RemoveAttribute:
        return RemoveXMLAttribute(node, step.name, documentName, step.level);
    case FilterStep::Action::RemoveElement:
        return RemoveXMLElement(node, documentName, step.level);
    case FilterStep::Action::CopyValue:
        // Without a source the attribute stays as it is. This action does not go through Change
        // and so writes no log line of its own.
        if (const IXMLDOMNodePtr source = SelectNode(node, step.source))
            CXMLUtilities::SetAttribute(node, step.name, GetNodeValue(source));
        return;
    case FilterStep::Action::RunSteps:
        return Run(step.steps, node, documentName);
    case FilterStep::Action::FilterDeviceType:
        return FilterDtmDeviceType(node);
    // Must stay the last case: it declares a variable without a block, and a case behind it would
    // not compile.
    case FilterStep::Action::Rewrite:
        const IXMLDOMNodePtr copy = CXMLUtilities::CloneNode(node, step.name);
        // The steps work on the copy before it is in the document, so the element is replaced in
        // one go by a finished one.
        Run(step.steps, copy, documentName);
        return ReplaceXMLElement(node, copy, documentName, step.level);
    }
}
