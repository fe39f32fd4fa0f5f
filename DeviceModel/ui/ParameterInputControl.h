#pragma once

#include "platform/com/Com.h"

class CParameterBase;
class CUILayoutXMLBuilder;

// Adds the control in which a method asks for the value of a parameter; nothing for a type that has none. An
// empty label means the parameter's own. Choices are not written: they come with the page's ControlData.
void AddParameterInputControl(const CParameterBase& parameter, CUILayoutXMLBuilder& layout, DWORD controlId,
                              const _bstr_t& label);
