/*
 * Builds the names for labels, messages and audits, and lets a parameter change its data without
 * touching the table. ChangeData copies the data once and turns m_data to the copy, so that later
 * reads find the changes.
 */
#include "DeviceModel/parameters/ParameterBase.h"

#include "framework/foundation/LanguageSupport.h"

CParameterBase::~CParameterBase() = default;

_bstr_t CParameterBase::GetLabelText() const
{
    const _bstr_t key = GetLabel();
    return key.length() ? GetLanguageText(key) : GetName();
}

_bstr_t CParameterBase::GetFullLabel() const
{
    _bstr_t label = GetLabelText();
    // The block is added last and so stands first: "block: caption: label".
    for (const CLiteral& key : {m_data->captionKey, m_data->blockKey})
        if (!key.IsEmpty()) label = GetLanguageText(key) + L": " + label;
    return label;
}

_bstr_t CParameterBase::GetAuditName() const
{
    return m_data->isMember || !m_data->blockKey.IsEmpty() ? GetFullLabel() : GetName();
}

CParameterBase::OwnData::OwnData(const ParameterData& data) : ParameterData(data)
{
    // Once own data exist, ranges are read from the list alone, so the table's range must go into
    // it.
    if (range) ranges.push_back(*range);
}

CParameterBase::OwnData& CParameterBase::ChangeData()
{
    if (!m_ownData)
    {
        m_ownData = std::make_unique<OwnData>(*m_data);
        m_data = m_ownData.get();
    }
    return *m_ownData;
}
