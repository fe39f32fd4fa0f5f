#pragma once

#include "platform/com/Com.h"

// A part of the stored data set, as a text that only the part itself understands. Both directions can
// tell the frame application of a failure: hold no lock meanwhile that its thread could want.
class IPersistence
{
public:
    virtual ~IPersistence() = default;
    virtual void ReadFromXML(const _bstr_t& text) = 0;
    virtual _bstr_t WriteToXML() = 0;
    virtual bool IsDirty() const = 0;  // something has changed since it was written or read
    virtual void ResetDirty() = 0;
};

// Holds the data set as the frame application stores it. The persistence manager implements it.
class IDataSetPublisher
{
public:
    virtual ~IDataSetPublisher() = default;
    virtual void SetDirty() = 0;    // what is published has not been stored yet
    virtual void SetChanged() = 0;  // what is published is out of date: the next publish writes all parts

    // Writes all parts anew if one of them is dirty, or by force.
    virtual void Publish(bool requestSave, bool force) = 0;
};
