/*
 * Keeps one default label width, which a scope object replaces and puts back when it ends.
 */
#include "online_ui/controls/FdtControl.h"

#include <utility>

namespace
{
int defaultLabelWidth = 200;
}

int GetDefaultLabelWidth()
{
    return defaultLabelWidth;
}

CScopedLabelWidth::CScopedLabelWidth(int width) : m_former(std::exchange(defaultLabelWidth, width)) {}

CScopedLabelWidth::~CScopedLabelWidth()
{
    defaultLabelWidth = m_former;
}
