#pragma once

#include "DeviceModel/commands/InitializerBases.h"
#include "platform/com/Com.h"

// The device has no commands but those of FF.
class CCommandInitializer : public CCommandInitializerBase
{
public:
    using CCommandInitializerBase::CCommandInitializerBase;
    void Initialize() override {}
};

// How every parameter of the device is read and written.
class CFFCommandInitializer : public CCommandInitializer
{
public:
    CFFCommandInitializer(CCommandAssembler& assembler, CCommandSelector& selector, const _bstr_t& vfdTag)
        : CCommandInitializer(assembler, selector), m_vfdTag(vfdTag)
    {
    }

    void Initialize() override;

private:
    const _bstr_t m_vfdTag;  // of the function-block application
};

// The one that the device model runs. A failure is logged; the commands before it stay.
class CFFCommandInitializerCustom : public CFFCommandInitializer
{
public:
    using CFFCommandInitializer::CFFCommandInitializer;
    void Initialize() override;
};
