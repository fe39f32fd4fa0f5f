#pragma once

#include "DtmSpecific/blocks/BlockTable.h"

// One table for each block of the device.

class CFFBlockParameterInitializerqerit_ao_xd_block : public CTableInitializer
{
public:
    using CTableInitializer::CTableInitializer;
    void Initialize() override;
};

class CFFBlockParameterInitializerqerit_diag_block : public CTableInitializer
{
public:
    using CTableInitializer::CTableInitializer;
    void Initialize() override;
};

class CFFBlockParameterInitializer__resource_block_2 : public CTableInitializer
{
public:
    using CTableInitializer::CTableInitializer;
    void Initialize() override;
};

class CFFBlockParameterInitializer__proportional_integral_derivative_block : public CTableInitializer
{
public:
    using CTableInitializer::CTableInitializer;
    void Initialize() override;
};

class CFFBlockParameterInitializer__proportional_integral_derivative_block2 : public CTableInitializer
{
public:
    using CTableInitializer::CTableInitializer;
    void Initialize() override;
};

class CFFBlockParameterInitializer__analog_output_block : public CTableInitializer
{
public:
    using CTableInitializer::CTableInitializer;
    void Initialize() override;
};
