#pragma once

#include <atomic>
#include <memory>

#include "framework/dtm/Persistence.h"

// Where a device sits on its bus: the BusInformation element of a parameter document, in the form of one
// protocol. A new object is dirty, and so is a copy.
class CBusInformation : public IPersistence
{
public:
    void ReadFromXML(const _bstr_t& text) override;
    _bstr_t WriteToXML() override { return WriteBusInformation(); }
    bool IsDirty() const override { return m_dirty; }
    void ResetDirty() override { m_dirty = false; }

    // Replaces the content. The text is a whole parameter document or one of WriteBusInformation.
    virtual void Parse(const _bstr_t& text) = 0;
    virtual _bstr_t WriteBusInformation() const = 0;  // the element, with its namespace declarations
    virtual bool IsEqual(const CBusInformation& other) const = 0;
    virtual std::unique_ptr<CBusInformation> Clone() const = 0;  // dirty, as any new object
    virtual IXMLDOMNodePtr GetClonedNode() const = 0;            // the element, without a parent

protected:
    CBusInformation() = default;
    CBusInformation(const CBusInformation&) {}

    void SetDirty() { m_dirty = true; }

private:
    std::atomic<bool> m_dirty = true;
};
