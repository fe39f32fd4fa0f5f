#pragma once

#include "platform/com/Com.h"

// What the element of a control in a layout description says, or the default. Those marked "strict" throw for
// a text that does not convert.

long ReadControlId(IXMLDOMNode* element);  // without one, a number that no earlier call has given
_bstr_t ReadLabel(IXMLDOMNode* element);
_bstr_t ReadHelp(IXMLDOMNode* element);
_bstr_t ReadUnit(IXMLDOMNode* element);
_bstr_t ReadTag(IXMLDOMNode* element);
bool ReadEnabled(IXMLDOMNode* element);
DWORD ReadHelpContextId(IXMLDOMNode* element);  // strict
long ReadActionId(IXMLDOMNode* element);

bool ReadEnableIconTooltip(IXMLDOMNode* element);        // the same for all controls of the application area
bool ReadShowInstanceDatasetIcon(IXMLDOMNode* element);  // strict

POINT ReadLocation(IXMLDOMNode* element);
bool ReadNewRow(IXMLDOMNode* element);
long ReadColumn(IXMLDOMNode* element);
long ReadGroupType(IXMLDOMNode* element);  // strict

// All strict; a size or length that is not given is -1.
long ReadControlWidth(IXMLDOMNode* element);
long ReadControlHeight(IXMLDOMNode* element);
unsigned ReadLabelLines(IXMLDOMNode* element);
long ReadStringLength(IXMLDOMNode* element);
bool ReadHorizontal(IXMLDOMNode* element);
unsigned ReadItemsEachLine(IXMLDOMNode* element);

bool ReadAutoSize(IXMLDOMNode* element);
_bstr_t ReadImagePath(IXMLDOMNode* element);
long ReadResourceId(IXMLDOMNode* element);
SIZE ReadSize(IXMLDOMNode* element);
