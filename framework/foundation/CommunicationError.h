#pragma once

#include "platform/com/Com.h"

// The FDT document that reports a failed communication: one CommunicationError element below "FDT". "error"
// is an FdtCommunicationError; an empty error code or descriptor is left out.
_bstr_t BuildCommunicationErrorXml(long error, const _bstr_t& tag, const _bstr_t& errorCode,
                                   const _bstr_t& descriptor, const _bstr_t& rootNamespace);

bool IsCommunicationError(const _bstr_t& xml);  // throws ErrorInvalidXml for a text that is no XML
