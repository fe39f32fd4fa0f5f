#pragma once

#include "DeviceModel/parameters/ParameterTypes.h"
#include "DeviceModel/services/UpDownLoadEnvironment.h"

enum class SyncDirection : long
{
    FromDevice = 0,
    ToDevice = 1,
};

// Brings the offline data set and the device into line once the user has agreed.
class ISynchronizerCallback
{
public:
    virtual ~ISynchronizerCallback() = default;
    virtual void OnSynchronize(SyncDirection direction) = 0;
};

// Asks the user whether data sets that differ are to be synchronised.
class CSynchroniseService
{
public:
    explicit CSynchroniseService(const CUpDownLoadEnvironment& environment)
        : m_parameters(environment.GetParameters()), m_containerServices(environment.GetContainerServices())
    {
    }

    void SetSynchronisationCallback(ISynchronizerCallback* callback) { m_callback = callback; }
    void AskOnlineSynchronisation();   // take the online values over into the project?
    void AskOfflineSynchronisation();  // write the values of the project to the device?

    // The numbers are those of CUserDialog.
    HRESULT ShowQuestion(long type, const _bstr_t& title, const _bstr_t& question, long buttons,
                         long defaultButton, long* answer) const;

private:
    bool IsDifferent(DataSetId dataSet, DataSetId other) const;
    void Ask(const wchar_t* titleKey, const wchar_t* questionKey, SyncDirection direction);

    const IParameters& m_parameters;
    IContainerServices& m_containerServices;
    ISynchronizerCallback* m_callback = nullptr;
};
