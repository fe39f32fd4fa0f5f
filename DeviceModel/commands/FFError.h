#pragma once

#include "framework/FF/FmsRecords.h"

class CFFCommand;

// Why the device refuses, in its own words or those of the language; empty for an unknown code.
_bstr_t GetServiceErrorText(const CErrorInfo& error);

// A document that tells the user interfaces why the device has refused a read or write.
_bstr_t BuildFFErrorXml(const CFFCommand& command, const CErrorInfo& error);
