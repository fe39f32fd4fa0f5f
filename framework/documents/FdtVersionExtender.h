#pragma once

#include "framework/FF/DTMStatus.h"
#include "framework/documents/XMLTagFilter.h"

// All that depends on the FDT version of the frame application.
class CFdtVersionExtenderBase
{
public:
    virtual ~CFdtVersionExtenderBase() = default;
    virtual FdtVersion GetVersionId() const { return FdtVersion_1_2; }
    virtual const CXMLTagFilterBase& GetXMLTagFilter() const = 0;
    virtual bool IsOutgoingCallAllowed(FdtOutgoingCall) const { return true; }  // in the DTM's present state
    virtual _bstr_t GetConditionName(FdtOutgoingCall call) const;
};

class CFdtVersionExtender_1_2 : public CFdtVersionExtenderBase
{
public:
    explicit CFdtVersionExtender_1_2(const IDTMStatus& status) : m_status(status), m_filter(status) {}

    const CXMLTagFilterBase& GetXMLTagFilter() const override { return m_filter; }

protected:
    const IDTMStatus& m_status;

private:
    const CXMLTagFilter_1_2 m_filter;
};

class CFdtVersionExtender_1_2_1 : public CFdtVersionExtender_1_2
{
public:
    explicit CFdtVersionExtender_1_2_1(const IDTMStatus& status)
        : CFdtVersionExtender_1_2(status), m_filter(status)
    {
    }

    FdtVersion GetVersionId() const override { return FdtVersion_1_2_1; }
    const CXMLTagFilterBase& GetXMLTagFilter() const override { return m_filter; }
    bool IsOutgoingCallAllowed(FdtOutgoingCall call) const override;  // an unknown call is not

private:
    const CXMLTagFilter_1_2_1 m_filter;
};
