/*
 * Walks the view table once and declares to the view service first the device tag, then each
 * block, and under it each view with its parameters, all inside Guard.
 */
#include "DtmSpecific/menus/FFViewServiceInitializer.h"

#include "DeviceModel/services/FFViewService.h"
#include "DtmSpecific/menus/ViewTable.h"
#include "framework/foundation/Guard.h"

void CFFViewServiceInitializer::Initialize()
{
    Guard("CFFViewServiceInitializer::Initialize", [this] { DeclareViews(); });
}

void CFFViewServiceInitializer::DeclareViews() const
{
    m_viewService.DeclareVFD(m_vfdTag);
    for (const FFBlockRow& block : GetViewTable())
    {
        m_viewService.DeclareBlock(m_vfdTag, block.blockIndex, block.viewsIndex);
        // Counting restarts for each block, so a view's place in its list gives its number, from
        // 1.
        WORD number = 0;
        for (const FFViewRow& view : block.views)
        {
            m_viewService.DeclareView(m_vfdTag, block.blockIndex, ++number, view.name);
            for (const ParameterID member : view.members)
                m_viewService.AddViewParameter(m_vfdTag, block.blockIndex, number, block.firstId + member);
        }
    }
}
