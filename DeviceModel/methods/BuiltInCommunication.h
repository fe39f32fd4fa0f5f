#pragma once

#include "DeviceModel/methods/BuiltInBase.h"

class CLocation;
class CMethodEnvironment;

// Moves values between a method's copy, its data set and the device. A failure leaves the result at
// CommunicationFailure and throws CBuiltInAbortException. No lock is held while the device is asked.
class CBuiltInTransfer : public CBuiltinComBase
{
public:
    CBuiltInTransfer(CMethodCopy& store, const CMethodEnvironment& environment)
        : CBuiltinComBase(store), m_environment(environment)
    {
    }

protected:
    template <class Transfer>
    void Run(const CLocation& here, Transfer transfer);

    const CMethodEnvironment& m_environment;
};

// The data set gets the value of the copy, and the device gets it from there. If the device does not, the
// data set is as before; the copy keeps the value.
class CBuiltInSendValue : public CBuiltInTransfer
{
public:
    CBuiltInSendValue(CMethodCopy& store, const CMethodEnvironment& environment, ParameterID id)
        : CBuiltInTransfer(store, environment), m_id(id)
    {
    }
    void Execute() override;

private:
    void Send();

    const ParameterID m_id;
};

// Sends what the method has changed, by id, up to the first failure.
class CBuiltInSendAllValues : public CBuiltInTransfer
{
public:
    using CBuiltInTransfer::CBuiltInTransfer;
    void Execute() override;
};

// Data set and copy get all that the parameter's read command brings. An open edit in the data set stays one.
class CBuiltInReadValue : public CBuiltInTransfer
{
public:
    CBuiltInReadValue(CMethodCopy& store, const CMethodEnvironment& environment, ParameterID id)
        : CBuiltInTransfer(store, environment), m_id(id)
    {
    }
    void Execute() override;

private:
    void Read();
    void RenewRelations();

    const ParameterID m_id;
};

// The data set gets what the method has changed, without notifications. The device gets nothing.
class CBuiltInSaveValues : public CBuiltInBasicBase
{
public:
    explicit CBuiltInSaveValues(CMethodCopy& store) : m_store(store) {}
    void Execute() override;

private:
    CMethodCopy& m_store;
};
