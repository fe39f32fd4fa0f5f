#pragma once

#include <optional>

#include "DeviceModel/services/TransferService.h"

class IUploadService : public virtual ITransferService
{
public:
    // Reads the listed parameters into the offline data set. When it gives false, that is as it was before.
    virtual bool PerformUploadFromDevice(bool& cancelled) = 0;
};

class CUploadService : public CTransferService, public IUploadService
{
public:
    explicit CUploadService(const CUpDownLoadEnvironment& environment);

    bool PerformUploadFromDevice(bool& cancelled) override { return Perform(cancelled); }
    bool AskForUnappliedData() override;  // drops them without a question: the upload replaces them

private:
    void TransferParameters() override;
    CDataSetImages TakeBeforeImage() override;
    void OnUnfinished(Outcome outcome, const CDataSetImages& before) override;
    void Publish(const CDataSetImages& before) override;

    std::optional<CDataSetImages> m_beforeQuestion;  // with the edits that were dropped for the next upload
};
