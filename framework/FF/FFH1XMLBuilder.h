#pragma once

#include <initializer_list>
#include <optional>

#include "framework/FF/FmsRecords.h"

// A document with values in it: each "$" of the form becomes the next value, escaped. A part in brackets,
// which holds one value, is left out when that value is absent.
_bstr_t FillRequestForm(const wchar_t* form, std::initializer_list<std::optional<_bstr_t>> values);

// The documents that ask the device's applications for a service. The reference is that of an FMS connection,
// for an initiate that of the parent.
class CFFFmsXMLBuilder
{
public:
    static _bstr_t BuildFmsInitiateRequest(const CFmsInitiateRequest& request);
    static _bstr_t BuildFmsAbortRequest(const _bstr_t& reference, AbortIdentifier identifier, BYTE reason,
                                        const _bstr_t& detail);
    static _bstr_t BuildFmsStatusRequest(const _bstr_t& reference);
    static _bstr_t BuildFmsIdentifyRequest(const _bstr_t& reference);
    static _bstr_t BuildFmsReadRequest(const _bstr_t& reference, DWORD index,
                                       std::optional<DWORD> subIndex = {});
    static _bstr_t BuildFmsWriteRequest(const _bstr_t& reference, DWORD index, std::optional<DWORD> subIndex,
                                        const _bstr_t& byteArray);
    static _bstr_t BuildFmsGetOdRequest(const _bstr_t& reference, bool allAttributes, bool startFlag,
                                        GetOdNameKind kind, const _bstr_t& name);
    static _bstr_t BuildFmsGetOdRequest(const _bstr_t& reference, bool allAttributes, bool startFlag,
                                        GetOdIndexKind kind, DWORD index);
};

// The documents for the parent itself and for system management.
class CFFH1XMLBuilder : public CFFFmsXMLBuilder
{
public:
    static _bstr_t BuildConnectRequest();
    static _bstr_t BuildDisconnectRequest(const _bstr_t& reference);
    static _bstr_t BuildAbortRequest(const _bstr_t& reference);
    static _bstr_t BuildSmIdentifyRequest(const _bstr_t& reference, const CDataLinkAddress& address);
    static _bstr_t BuildSmFindTagQuery(const _bstr_t& reference, const CDataLinkAddress& address,
                                       const CSmQueryPhysicalDevice& query);
    static _bstr_t BuildSmFindTagQuery(const _bstr_t& reference, const CDataLinkAddress& address,
                                       const CSmQueryVFD& query);
    static _bstr_t BuildSmFindTagQuery(const _bstr_t& reference, const CDataLinkAddress& address,
                                       const CSmQueryFB& query);
};
