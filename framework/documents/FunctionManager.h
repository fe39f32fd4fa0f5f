/*
 * Splits the menu into an interface for the rest of the DTM and an implementation that holds two
 * things side by side: a document that the frame application reads, and a map of function objects
 * that do the work. They are tied together by the function id alone. The map belongs to one
 * thread, while the document has a lock, so checks and call texts can be had from other threads.
 * Initialize must come before anything that adds, refreshes or runs a function.
 */
#pragma once

#include <map>
#include <memory>

#include "framework/documents/Function.h"
#include "framework/foundation/AutoLock.h"

class IDTMBaseCallback;

// Value-initialised; BuildFunctionCall and BuildPrintFunctionCall leave out the ApplicationId
// element for it.
constexpr ApplicationId NoApplicationId{};

// The DTM's menu in the frame application: the functions document, an object for each registered function,
// and the answers to the frame's function calls. An unknown or unavailable one: ErrorFunctionNotFound.
class CFunctionManager
{
public:
    virtual ~CFunctionManager() = default;
    // The references and the callback are kept as pointers and not owned, so they must outlive the
    // manager. The callback may be null: no hook then adjusts the document, and functions without
    // code of their own end as failed.
    virtual void Initialize(const IDTMStatus& status, IDTMNotification& notification, CUIManager& uiManager,
                            IDTMBaseCallback* callback) = 0;

    virtual _bstr_t FindActiveXClassId(const _bstr_t& functionCall) const = 0;  // without braces
    virtual _bstr_t FindActiveXProgId(const _bstr_t& functionCall) const = 0;
    // Takes only functions that are enabled in the document and are no user interface.
    virtual void ExecuteFunction(const _bstr_t& invokeId, const _bstr_t& functionCall) = 0;

    virtual OperationPhase GetOperationPhase(const _bstr_t& operationPhaseDocument) const = 0;
    // Writes what the functions say now into their entries. GetXML does this by itself.
    virtual void SetFunctionStatus(OperationPhase phase) = 0;
    virtual void RegisterFunction(std::unique_ptr<IFunction> function) = 0;  // refuses an id that is taken
    virtual _bstr_t GetXML(const _bstr_t& operationPhaseDocument) = 0;       // refreshed for that phase
    virtual void LoadTemplate(const _bstr_t& text) = 0;                      // a failure changes nothing
    virtual void LoadTemplateFromFile(const _bstr_t& path) = 0;
    virtual IXMLDOMDocument2Ptr GetDocument() const = 0;  // on the frame's thread; GetXML replaces it

    // For any thread. Available is what the last GetXML has told the frame application.
    virtual void CheckFunctionAvailable(long functionId, bool forPrinting) const = 0;
    // With check, an id that is not enabled throws; without it, the text is built for whatever id
    // is given.
    virtual _bstr_t BuildFunctionCall(long functionId, bool check, OperationPhase phase,
                                      ApplicationId applicationId) const = 0;
    // Here the check asks for a printable flag instead of the enabled one.
    virtual _bstr_t BuildPrintFunctionCall(long functionId, bool check, OperationPhase phase,
                                           ApplicationId applicationId) const = 0;

    // Each appends an entry to the document and registers its function, which stays the manager's.
    virtual CFunctionBase& AddCommandFunction(long functionId, const _bstr_t& labelKey,
                                              FunctionAvailability availability, bool printable) = 0;
    virtual CFunctionBase& AddActiveXFunction(long functionId, const _bstr_t& labelKey,
                                              const _bstr_t& activeXId, FunctionAvailability availability,
                                              bool printable) = 0;
    // The entry is a StandardFunction with an application id and is given no label; its control is
    // named by progId.
    virtual CFunctionBase& AddStandardFunction(long functionId, ApplicationId applicationId,
                                               const _bstr_t& progId, FunctionAvailability availability,
                                               bool printable) = 0;
};

class CFunctionManagerImpl : public CFunctionManager
{
public:
    void Initialize(const IDTMStatus& status, IDTMNotification& notification, CUIManager& uiManager,
                    IDTMBaseCallback* callback) override;
    _bstr_t FindActiveXClassId(const _bstr_t& functionCall) const override;
    _bstr_t FindActiveXProgId(const _bstr_t& functionCall) const override;
    void ExecuteFunction(const _bstr_t& invokeId, const _bstr_t& functionCall) override;
    OperationPhase GetOperationPhase(const _bstr_t& operationPhaseDocument) const override;
    void SetFunctionStatus(OperationPhase phase) override;
    void RegisterFunction(std::unique_ptr<IFunction> function) override;
    _bstr_t GetXML(const _bstr_t& operationPhaseDocument) override;
    void LoadTemplate(const _bstr_t& text) override;
    void LoadTemplateFromFile(const _bstr_t& path) override;
    IXMLDOMDocument2Ptr GetDocument() const override;
    void CheckFunctionAvailable(long functionId, bool forPrinting) const override;
    _bstr_t BuildFunctionCall(long functionId, bool check, OperationPhase phase,
                              ApplicationId applicationId) const override;
    _bstr_t BuildPrintFunctionCall(long functionId, bool check, OperationPhase phase,
                                   ApplicationId applicationId) const override;
    CFunctionBase& AddCommandFunction(long functionId, const _bstr_t& labelKey,
                                      FunctionAvailability availability, bool printable) override;
    CFunctionBase& AddActiveXFunction(long functionId, const _bstr_t& labelKey, const _bstr_t& activeXId,
                                      FunctionAvailability availability, bool printable) override;
    CFunctionBase& AddStandardFunction(long functionId, ApplicationId applicationId, const _bstr_t& progId,
                                       FunctionAvailability availability, bool printable) override;

    static long GetFunctionId(const _bstr_t& functionCall);
    IFunction* FindFunction(long functionId) const;  // null when none is registered
    IFunction* FindFunctionByCall(const _bstr_t& functionCall) const;

private:
    void SetDocument(IXMLDOMDocument2* document);
    // For GetXML, whose hook may change the copy while other threads read the original.
    IXMLDOMDocument2Ptr CopyDocument() const;
    CFunctionBase& Adopt(std::unique_ptr<CFunctionBase> function, FunctionAvailability availability);
    // Signals the end itself unless the callback leaves the function pending, then passes on a
    // failure.
    void ExecuteInDeviceDTM(long functionId, const _bstr_t& invokeId);

    // CheckFunctionAvailable may run on another thread and therefore reads the document and not
    // this map.
    std::map<long, std::unique_ptr<IFunction>> m_functions;  // the frame's thread only
    IXMLDOMDocument2Ptr m_document;
    mutable CCriticalSection m_section;  // for the document
    IDTMNotification* m_notification = nullptr;
    const IDTMStatus* m_status = nullptr;
    // May be null even after Initialize, unlike the other pointers here.
    IDTMBaseCallback* m_callback = nullptr;
    CUIManager* m_uiManager = nullptr;
};
