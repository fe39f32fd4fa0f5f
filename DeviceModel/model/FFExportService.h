#pragma once

#include "DeviceModel/model/ExportService.h"

class CDeviceType;
class CDTMBase;

// The export service of a fieldbus device, which can also offer parameters as channels of the DTM.
class CFFExportService : public CExportServiceBase
{
public:
    using CExportServiceBase::CExportServiceBase;

    void AddChannelParameter(ParameterID id) { m_channelParameters.push_back(id); }

    // False when there is none, and at the first failure, which is logged. The device type is that of the
    // DTM, which does not hold it yet while it starts.
    bool CreateChannels(CDTMBase& dtm, const CDeviceType& deviceType);

    static _bstr_t GetFFDataTypeName(EValueType type);

private:
    void CreateChannel(CDTMBase& dtm, const CDeviceType& deviceType, ParameterID id) const;
    _bstr_t BuildChannelParameters(const CPrimitiveParameter& parameter, const CDeviceType& deviceType) const;

    std::vector<ParameterID> m_channelParameters;
    DWORD m_channelNumber = 0;  // of the latest; a failure uses up its number
};
