#pragma once

#include <map>
#include <memory>

#include "online_ui/parameters/ParameterDescriptor.h"

// Keeps one descriptor for each parameter, of the kind that the DTM named first. Every request asks the DTM,
// and a failure of that passes to the caller.
class CParameterDescriptionFactory : public IDirectParameterAccess
{
public:
    explicit CParameterDescriptionFactory(IParameterAccess* access) : m_access(access) {}

    IParameterDescription* GetParameterDescription(long dataSetId, ParameterID id) override;

private:
    const IParameterAccessPtr m_access;
    std::map<ParameterID, std::unique_ptr<CParameterDescriptor>> m_descriptors;
};
