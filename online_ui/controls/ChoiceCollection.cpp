/*
 * Keeps choices in the order they were added and remembers the selected one by its index.
 * ReadChoices fills a collection from XML, and a later SelectByTag decides what GetSelected
 * returns.
 */
#include "online_ui/controls/ChoiceCollection.h"

#include "framework/foundation/StringUtilities.h"
#include "online_ui/common/XmlFunctions.h"

#include <algorithm>

CChoice CChoiceCollection::GetAt(int index) const
{
    // NoChoice is out of range too, so GetSelected yields the default entry while nothing is
    // selected.
    return index >= 0 && index < GetCount() ? m_choices[index] : CChoice{L"", L"", true};
}

int CChoiceCollection::SelectByTag(const _bstr_t& tag)
{
    const auto found =
        std::ranges::find(m_choices, ToView(tag), [](const CChoice& choice) { return ToView(choice.tag); });
    // A tag that is not found also drops the earlier selection. Of several entries with the same
    // tag the first is taken.
    m_selected = found == m_choices.end() ? NoChoice : static_cast<int>(found - m_choices.begin());
    return m_selected;
}

int CChoiceCollection::Add(const CChoice& choice)
{
    m_choices.push_back(choice);
    return GetCount() - 1;
}

bool CChoiceCollection::operator==(const CChoiceCollection& other) const
{
    const auto isSame = [](const CChoice& a, const CChoice& b)
    { return ToView(a.tag) == ToView(b.tag) && ToView(a.caption) == ToView(b.caption); };
    return std::ranges::equal(m_choices, other.m_choices, isSame);
}

CChoiceCollection ReadChoices(IXMLDOMNode* element)
{
    CChoiceCollection choices;
    // A missing attribute becomes an empty text, so the entry is still added.
    for (const IXMLDOMNodePtr& choice : GetDescendantElements(element, L"Choice"))
        choices.Add({ReadAttribute(choice, L"caption", L""), ReadAttribute(choice, L"tag", L"")});
    return choices;
}
