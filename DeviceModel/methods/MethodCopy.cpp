/*
 * Gives a method a private copy of a data set and tells which values it has changed. The
 * constructor creates the parameters, copies the main image and keeps a start image; TakeValue and
 * MarkAsExchanged then record octets by parameter. GetChangedParameterIds compares with that
 * record, or with the start image where there is none.
 */
#include "DeviceModel/methods/MethodCopy.h"

#include <algorithm>

#include "DeviceModel/methods/MethodEnvironment.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"

CMethodCopy::CMethodCopy(const CMethodEnvironment& environment, CVirtualMemory& source,
                         const _bstr_t& userInterface)
    : CVirtualMemory(nullptr, &environment.GetCommonServices(), L"WorkingVM", source.IsOnline()),
      m_source(source)
{
    environment.FillMethodCopy(*this);
    {
        const CAutoLock lock(*source.GetLock());
        *GetImage(MainImage) = *source.GetImage(MainImage);
    }
    EvaluateAllRelations();
    // Taken after the relations were evaluated, so that what they alter does not count as a change
    // by the method.
    CopyImageTo(m_startImage);

    if (userInterface.length()) AddSubscriber(userInterface);
    SetNotificationSink(&environment.GetUIManager());
}

void CMethodCopy::TakeValue(ParameterID id)
{
    {
        const CAutoLock lock(*m_source.GetLock());
        GetPrimitiveParameter(id)->GetValueWrapper()->SetRawBytes(
            m_source.GetPrimitiveParameter(id)->GetRawValue());
    }
    MarkAsExchanged(id);
    NotifyValueChanged(id);  // also for the same octets: another value's relation may have had the last word
}

void CMethodCopy::MarkAsExchanged(ParameterID id)
{
    const std::span<const BYTE> octets = GetPrimitiveParameter(id)->GetRawValue();
    m_exchanged[id].assign(octets.begin(), octets.end());
}

std::vector<ParameterID> CMethodCopy::GetChangedParameterIds() const
{
    std::vector<ParameterID> ids = m_source.GetDifferingParameterIds(*this);
    std::erase_if(ids, [this](ParameterID id) { return !IsChanged(id); });
    return ids;
}

bool CMethodCopy::IsChanged(ParameterID id) const
{
    const CPrimitiveParameter& parameter = *GetPrimitiveParameter(id);
    // The last exchange replaces the start image as the reference. If a value starts at 5, is sent
    // as 7 and is set back to 5, it counts as changed, although it equals its start.
    if (const auto found = m_exchanged.find(id); found != m_exchanged.end())
        return !std::ranges::equal(found->second, parameter.GetRawValue());
    return !parameter.GetValueWrapper()->IsEqualIn(m_startImage);
}
