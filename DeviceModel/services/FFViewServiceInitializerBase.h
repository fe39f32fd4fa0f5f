/*
 * Provides derived initializers with the view service and the VFD tag for their declarations; it
 * declares nothing itself.
 */
#pragma once

#include "DeviceModel/parameters/Initializer.h"
#include "platform/com/Com.h"

class CFFViewService;

// Fills the view service.
class CFFViewServiceInitializerBase : public IInitializer
{
public:
    CFFViewServiceInitializerBase(CFFViewService& viewService, const _bstr_t& vfdTag)
        : m_viewService(viewService), m_vfdTag(vfdTag)
    {
    }

protected:
    // Not owned: it must outlive the initializer.
    CFFViewService& m_viewService;
    const _bstr_t m_vfdTag;  // of the function-block application
};
