#pragma once

#include "online_ui/common/Choice.h"

#include <vector>

constexpr int NoChoice = -1;

// The entries of a combo box or an option group, in their order, and which is selected.
class CChoiceCollection
{
public:
    int GetCount() const { return static_cast<int>(m_choices.size()); }
    CChoice GetAt(int index) const;  // the default entry where there is none
    CChoice GetSelected() const { return GetAt(m_selected); }

    int SelectByTag(const _bstr_t& tag);  // the index of the first with this tag, or NoChoice
    int Add(const CChoice& choice);       // its index

    auto begin() const { return m_choices.begin(); }
    auto end() const { return m_choices.end(); }

    bool operator==(const CChoiceCollection& other) const;  // whatever is selected

private:
    std::vector<CChoice> m_choices;
    int m_selected = NoChoice;
};

// All Choice elements below an element of the layout or of control data.
CChoiceCollection ReadChoices(IXMLDOMNode* element);
