#pragma once

#include "framework/foundation/AutoLock.h"

class CBusInfoClaim;

// The document that holds the BusInformation element, for any number of threads. None of its nodes gets out,
// and its lock is held for one step at a time. A build writes into a draft: whoever asks meanwhile gets the
// former document whole.
class CBusInfoDocument
{
public:
    void Replace(IXMLDOMDocument2* document);            // keeps only its element; null leaves no document
    bool HasValuesOf(IXMLDOMDocument2* document) const;  // in the element; the rest does not count
    _bstr_t GetXml() const;                              // of the element; empty without one

    // Of the first element that is selected. A missing element has no value and takes none; a missing
    // document throws. The setter gives whether the value has changed.
    _bstr_t GetAttribute(const wchar_t* selection, const wchar_t* name) const;
    bool SetAttribute(const wchar_t* selection, const wchar_t* name, const _bstr_t& value);

private:
    friend class CBusInfoClaim;
    friend class CBusInfoElement;
    void Take(const IXMLDOMDocument2Ptr& document);

    mutable CCriticalSection m_section;
    IXMLDOMDocument2Ptr m_document;
    IXMLDOMNodePtr m_element;  // the root, or null
    const CBusInfoClaim* m_claim = nullptr;
};

// An element in the hands of a build. It is false when it is missing and once the build has lost its claim:
// nothing is found in it then, and nothing is written.
class CBusInfoElement
{
public:
    CBusInfoElement(const CBusInfoElement&) = delete;
    CBusInfoElement& operator=(const CBusInfoElement&) = delete;
    ~CBusInfoElement();

    explicit operator bool() const;
    CBusInfoElement Select(const wchar_t* child) const;
    void Set(const wchar_t* attribute, const _bstr_t& value) const;
    void Remove(const wchar_t* children) const;

    // The attribute of a new child is empty.
    CBusInfoElement Append(const wchar_t* child, const wchar_t* attribute = nullptr) const;
    CBusInfoElement SelectOrAppend(const wchar_t* child, const wchar_t* attribute = nullptr) const;

private:
    friend class CBusInfoClaim;
    CBusInfoElement(const CBusInfoClaim& claim, IXMLDOMNodePtr node);
    CCriticalSection& GetLock() const;

    const CBusInfoClaim& m_claim;
    IXMLDOMNodePtr m_node;
};

// The right of one build to write the document anew. It is lost to a build that takes over, and when the
// document is replaced.
class CBusInfoClaim
{
public:
    CBusInfoClaim(CBusInfoDocument& document, bool takeOver);
    CBusInfoClaim(const CBusInfoClaim&) = delete;
    CBusInfoClaim& operator=(const CBusInfoClaim&) = delete;
    ~CBusInfoClaim();

    bool IsHeld() const;
    CBusInfoElement Open(const wchar_t* selection);  // once: all other elements come from this one
    bool HasNewSettings() const;                     // a clock or a counter is none

    // What the build has written takes the document's place. False when that stays: the build has lost its
    // claim, or has broken off after an earlier one had read the device.
    bool Commit(bool isWhole) const;

private:
    friend class CBusInfoDocument;
    friend class CBusInfoElement;

    CBusInfoDocument& m_owner;
    IXMLDOMDocument2Ptr m_draft;
};
