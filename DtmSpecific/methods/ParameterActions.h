#pragma once

#include <initializer_list>

#include "DtmSpecific/methods/DeviceMethod.h"

// Methods that run after a parameter has been read or written; the block tables say which. They show no page,
// and they change the data set itself.

// The block pages have the tags in their labels: after a new one the user interfaces ask for their layout.
class CBlockTagAction : public CDeviceMethod
{
public:
    CBlockTagAction(CMethodEnvironment& environment, DWORD id, const _bstr_t& name, const _bstr_t& helpKey)
        : CDeviceMethod(environment, id, name, helpKey, WorksOn::DataSet)
    {
    }

private:
    void Perform() override;
};

class CAOTB__METHOD__post_write_BLOCK_TAG : public CBlockTagAction
{
    using CBlockTagAction::CBlockTagAction;
};
class CAO__METHOD__post_write_BLOCK_TAG : public CBlockTagAction
{
    using CBlockTagAction::CBlockTagAction;
};
class CPID1__METHOD__post_write_BLOCK_TAG : public CBlockTagAction
{
    using CBlockTagAction::CBlockTagAction;
};
class CPID2__METHOD__post_write_BLOCK_TAG : public CBlockTagAction
{
    using CBlockTagAction::CBlockTagAction;
};
class CResourceBlock__METHOD__post_write_BLOCK_TAG : public CBlockTagAction
{
    using CBlockTagAction::CBlockTagAction;
};
class CDiagBlock__METHOD__post_write_BLOCK_TAG : public CBlockTagAction
{
    using CBlockTagAction::CBlockTagAction;
};

// A block's target mode stands in the data set in several forms. The others follow the one that was written.
class CModeTargetAction : public CDeviceMethod
{
public:
    using CDeviceMethod::CDeviceMethod;

protected:
    void Follow(ParameterID written, std::initializer_list<ParameterID> others,
                std::initializer_list<ParameterID> announced);
};

class CAOTB__METHOD__post_write_MODE_Target : public CModeTargetAction
{
    using CModeTargetAction::CModeTargetAction;
    void Perform() override;
};
class CAOTB__METHOD__post_write_MODE_Target_2 : public CModeTargetAction
{
    using CModeTargetAction::CModeTargetAction;
    void Perform() override;
};
class CAOTB__METHOD__post_write_MODE_Target_3 : public CModeTargetAction
{
    using CModeTargetAction::CModeTargetAction;
    void Perform() override;
};
class CDiagBlock__METHOD__post_write_MODE_Target : public CModeTargetAction
{
    using CModeTargetAction::CModeTargetAction;
    void Perform() override;
};
class CDiagBlock__METHOD__post_write_MODE_Target_2 : public CModeTargetAction
{
    using CModeTargetAction::CModeTargetAction;
    void Perform() override;
};

// Sorts the bits of the measurement status into failures, function checks and values out of their limits.
class CDiagBlock__METHOD__post_read_measurement_status : public CDeviceMethod
{
    using CDeviceMethod::CDeviceMethod;
    void Perform() override;
};

// Reads the software revision and keeps it as a text, such as "2.1.5".
class CResourceBlock_readSoftwareRevision : public CDeviceMethod
{
    using CDeviceMethod::CDeviceMethod;
    void Perform() override;
};
