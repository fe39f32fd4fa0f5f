#pragma once

#include "framework/FF/FmsRecords.h"

class CFFCommand;

// A document that tells the user interfaces why the device has refused a read or write.
_bstr_t BuildFFErrorXml(const CFFCommand& command, const CErrorInfo& error);
