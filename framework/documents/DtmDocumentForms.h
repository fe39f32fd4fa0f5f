#pragma once

#include "framework/documents/DeviceType.h"

// How an fdt:DtmDocument says where its document is. A reader takes the first form that it finds.
struct DtmDocumentForm
{
    DtmDocumentKind kind;
    const wchar_t* element;
    const wchar_t* location;  // the attribute
    bool hasParameters;
};

inline constexpr DtmDocumentForm DtmDocumentForms[] = {
    {DocumentKindFile, L"fdt:DocumentFile", L"file", false},
    {DocumentKindUrl,  L"fdt:DocumentUrl",  L"url",  false},
    {DocumentKindExe,  L"fdt:DocumentExe",  L"file", true },
};
