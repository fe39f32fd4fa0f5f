#include "online_ui/parameters/ParameterDescriptionFactory.h"

#include "online_ui/parameters/DateOrTimeDescriptors.h"
#include "online_ui/parameters/ValueArrayDescriptor.h"
#include "online_ui/parameters/ValueDescriptors.h"

namespace
{
std::unique_ptr<CParameterDescriptor> CreateDescriptor(long dataSetId, ParameterID id,
                                                       IParameterAccessPtr access)
{
    DescriptionKind kind = DescriptionOther;
    const _bstr_t document = DescribeParameter(access, dataSetId, id, &kind);
    switch (kind)
    {
    case DescriptionNumeric:
        return std::make_unique<CNumericParameterDescriptor>(dataSetId, id, access, document);
    case DescriptionString:
        return std::make_unique<CStringParameterDescriptor>(dataSetId, id, access, document);
    case DescriptionEnumeration:
        return std::make_unique<CEnumParameterDescriptor>(dataSetId, id, access, document);
    case DescriptionBitEnumeration:
        return std::make_unique<CBitEnumParameterDescriptor>(dataSetId, id, access, document);
    case DescriptionTime:
        return CreateDateOrTimeDescriptor(dataSetId, id, access, document);
    case DescriptionValueArray:
        return std::make_unique<CFFValueArrayParameterDescriptor>(dataSetId, id, access, document);
    default:
        return nullptr;
    }
}
}  // namespace

IParameterDescription* CParameterDescriptionFactory::GetParameterDescription(long dataSetId, ParameterID id)
{
    if (const auto known = m_descriptors.find(id); known != m_descriptors.end())
    {
        known->second->Reload(dataSetId);
        return known->second.get();
    }

    std::unique_ptr<CParameterDescriptor> descriptor = CreateDescriptor(dataSetId, id, m_access);
    if (!descriptor) return nullptr;
    return m_descriptors.emplace(id, std::move(descriptor)).first->second.get();
}
