#pragma once

#include <vector>

#include "DeviceModel/parameters/ParameterTypes.h"

class INotificationSink;
class IParameters;

// What the observe service needs. It outlives the service.
class CObserveEnvironment
{
public:
    CObserveEnvironment(const IParameters& parameters, INotificationSink& uiManager)
        : m_parameters(parameters), m_uiManager(uiManager)
    {
    }

    const IParameters& GetParameters() const { return m_parameters; }
    INotificationSink& GetUIManager() const { return m_uiManager; }

private:
    const IParameters& m_parameters;
    INotificationSink& m_uiManager;
};

// The parameters that the observe function of the frame application watches.
class IObserveService
{
public:
    virtual ~IObserveService() = default;
    virtual void AddObservedParameter(ParameterID id) = 0;
    virtual void RemoveObservedParameter(ParameterID id) = 0;
    virtual _bstr_t GetObserveUIParams() const = 0;  // a document with id, name, label and unit of each
};

class CObserveService : public IObserveService
{
public:
    explicit CObserveService(const CObserveEnvironment& environment) : m_environment(environment) {}

    void AddObservedParameter(ParameterID id) override;
    void RemoveObservedParameter(ParameterID id) override;
    _bstr_t GetObserveUIParams() const override;

private:
    void NotifyUserInterfaces() const;

    const CObserveEnvironment m_environment;
    std::vector<ParameterID> m_observed;
};
