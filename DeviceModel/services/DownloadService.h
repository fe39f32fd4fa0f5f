#pragma once

#include "DeviceModel/services/TransferService.h"

class IDownloadService : public virtual ITransferService
{
public:
    // Writes the listed parameters of the offline data set to the device, in their order. True when the
    // device has all their values, apart from hidden ones.
    virtual bool PerformDownloadToDevice(bool& cancelled) = 0;
};

class CDownloadService : public CTransferService, public IDownloadService
{
public:
    explicit CDownloadService(const CUpDownLoadEnvironment& environment);

    bool PerformDownloadToDevice(bool& cancelled) override { return Perform(cancelled); }
    bool AskForUnappliedData() override;

private:
    void TransferParameters() override;
    void ReadRelatedParameters(const std::vector<ParameterID>& ids) const;
    void CompareWithDevice(std::vector<ParameterID> ids) const;
    void OnUnfinished(Outcome outcome, const CDataSetImages& before) override;
};
