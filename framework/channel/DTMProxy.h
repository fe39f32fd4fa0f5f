#pragma once

#include "framework/foundation/Location.h"
#include "platform/interfaces/FdtInterfaces.h"

class CBusInformation;
class CDTMParameterDocument;
class IContainerServices;

// The way to one child DTM, for the length of a call on the frame application's thread. It takes the child
// from the frame application at the first use and gives it back at its end.
class CDTMProxy
{
public:
    CDTMProxy(IContainerServices& services, const _bstr_t& systemTag)
        : m_systemTag(systemTag), m_services(services)
    {
    }
    CDTMProxy(const CDTMProxy&) = delete;
    CDTMProxy& operator=(const CDTMProxy&) = delete;
    ~CDTMProxy();

    IUnknownPtr LoadDTM();  // throws ErrorDtmNotInTopology
    void Release();

    void GetParameterDocument(CDTMParameterDocument& document);

    // These throw ErrorParameterDocumentRefused: the second also when the child has not kept the address.
    void SetParameterDocument(const CDTMParameterDocument& document);
    void SetBusInformation(const CBusInformation& busInformation);

private:
    IDtmParameterPtr GetDtmParameter(const CLocation& here);

    const _bstr_t m_systemTag;
    IContainerServices& m_services;
    IUnknownPtr m_child;
};
