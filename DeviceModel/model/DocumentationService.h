#pragma once

#include <map>

#include "DeviceModel/commands/BaseLibraryInterfaces.h"
#include "DeviceModel/model/DocumentationSections.h"
#include "DeviceModel/model/PrintOptions.h"

class CCommunicationService;
class CDocumentation;
class CPrintedPages;
class ICommonServices;
class IParameters;
class IUIService;

// What the frame application prints for a function: a text that a user interface has registered, or else a
// document that is made of the function's pages or of its sections. For the worker thread.
class IDocumentationService
{
public:
    virtual ~IDocumentationService() = default;

    // Asks the frame application to print; never throws. For the frame's thread: the frame fetches the
    // document inside this call.
    virtual void RequestPrinting(long functionId) = 0;

    // Of two registrations for one function the first holds, and the second answers false.
    virtual bool RegisterFunctionDocumentation(long functionId, const _bstr_t& text) = 0;
    virtual bool AddDocumentation(long functionId, const _bstr_t& title,
                                  const _bstr_t& defaultSectionLabel) = 0;

    virtual bool AddSection(long sectionId, const _bstr_t& label, long functionId) = 0;
    virtual bool RemoveSection(long sectionId, long functionId) = 0;
    virtual bool AddParameter(ParameterID id, long functionId, long sectionId) = 0;  // true without a section
    virtual bool RemoveParameter(ParameterID id, long functionId, long sectionId) = 0;

    // Empty when nothing is registered, and after a failure, of which the frame application is told. With
    // "online" the pages of the online data set are read from the device first.
    virtual _bstr_t GetDocumentation(long functionId, bool online) = 0;
    virtual _bstr_t GetFunctionCallDocumentation(const _bstr_t& functionCall, bool online) = 0;

    virtual void SetDefaultSectionLabel(const _bstr_t& label, long functionId) = 0;
    virtual bool UnregisterFunctionDocumentation(long functionId) = 0;
};

class CDocumentationService : public IDocumentationService
{
public:
    CDocumentationService(ICommonServices& commonServices, const IParameters& parameters,
                          const CBaseLibraryInterfaces& interfaces, CCommunicationService& communication);
    CDocumentationService(const CDocumentationService&) = delete;
    CDocumentationService& operator=(const CDocumentationService&) = delete;

    void RequestPrinting(long functionId) override;
    bool RegisterFunctionDocumentation(long functionId, const _bstr_t& text) override;
    bool AddDocumentation(long functionId, const _bstr_t& title, const _bstr_t& defaultSectionLabel) override;
    bool AddSection(long sectionId, const _bstr_t& label, long functionId) override;
    bool RemoveSection(long sectionId, long functionId) override;
    bool AddParameter(ParameterID id, long functionId, long sectionId) override;
    bool RemoveParameter(ParameterID id, long functionId, long sectionId) override;
    _bstr_t GetDocumentation(long functionId, bool online) override;
    _bstr_t GetFunctionCallDocumentation(const _bstr_t& functionCall, bool online) override;
    void SetDefaultSectionLabel(const _bstr_t& label, long functionId) override;
    bool UnregisterFunctionDocumentation(long functionId) override;

    // The function is printed as the pages of its user interface, with the values of this data set.
    bool AddLayoutDocumentation(long functionId, DataSetId dataSet, const _bstr_t& title,
                                const _bstr_t& defaultSectionLabel);
    void SetUIService(IUIService* uiService) { m_uiService = uiService; }
    _bstr_t GetDocumentation(long functionId, const PrintOptions& options);

    static long GetFunctionId(const _bstr_t& functionCall);

private:
    CDMDocumentation* FindDocumentation(long functionId);
    _bstr_t BuildDocumentation(long functionId, const PrintOptions& options);
    void BuildLayoutDocumentation(CDocumentation& document, long functionId, const PrintOptions& options);
    // False: some values could not be read.
    bool UploadParametersForOnlinePrinting(const CPrintedPages& pages, const PrintOptions& options);
    void SignalError(const wchar_t* textKey) const;

    ICommonServices& m_commonServices;
    const IParameters& m_parameters;
    const CBaseLibraryInterfaces m_interfaces;
    CCommunicationService& m_communication;
    IUIService* m_uiService = nullptr;

    // All by function id.
    std::map<long, _bstr_t> m_userDocumentations;
    std::map<long, CDMDocumentation> m_documentations;
    std::map<long, DataSetId> m_layoutDataSets;
};
