#include "DeviceModel/parameters/ParameterBase.h"

CParameterBase::~CParameterBase() = default;

CParameterBase::OwnData::OwnData(const ParameterData& data) : ParameterData(data)
{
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
