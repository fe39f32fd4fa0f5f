#pragma once

#include <optional>

#include "framework/foundation/FdtEnumerations.h"

class CUIManager;
class IDTMNotification;
class IDTMStatus;

enum class FunctionAvailability : long
{
    Online = 0,   // while the DTM has a communication
    Offline = 1,  // while it has none
    Always = 2,
};

// One entry of the DTM's menu in the frame application.
class IFunction
{
public:
    virtual ~IFunction() = default;
    virtual long GetFunctionId() const = 0;
    virtual bool IsAvailable(OperationPhase phase) const = 0;
    virtual bool IsVisible(OperationPhase phase) const = 0;
    virtual bool IsChecked(OperationPhase phase) const = 0;
    virtual bool HasLabel() const = 0;
    virtual _bstr_t GetLabel() const = 0;
    virtual bool HasName() const = 0;
    virtual _bstr_t GetName() const = 0;
};

// A function that is a user interface.
class IFunctionActiveXInfo
{
public:
    virtual ~IFunctionActiveXInfo() = default;
    virtual _bstr_t GetActiveXId() const = 0;  // a ProgID, or a class id in braces
};

// A function that runs by itself and reports its end to the sink, if there is one.
class IFunctionCommand
{
public:
    virtual ~IFunctionCommand() = default;
    virtual void Execute(const _bstr_t& invokeId, IDTMNotification* sink) = 0;
};

class CFunctionBase : public IFunction
{
public:
    explicit CFunctionBase(long functionId) : m_functionId(functionId) {}

    // Language keys; one without a text is shown as it is.
    void SetLabel(const _bstr_t& labelKey) { m_labelKey = labelKey; }
    void SetName(const _bstr_t& nameKey) { m_nameKey = nameKey; }

    void SetDtmStatus(const IDTMStatus* status) { m_status = status; }  // without one the DTM is offline
    void SetAvailabilityMode(FunctionAvailability mode) { m_availability = mode; }

    long GetFunctionId() const override { return m_functionId; }
    bool IsAvailable(OperationPhase phase) const override;
    bool IsVisible(OperationPhase) const override { return true; }
    bool IsChecked(OperationPhase) const override { return false; }
    bool HasLabel() const override { return m_labelKey.has_value(); }
    _bstr_t GetLabel() const override;
    bool HasName() const override { return m_nameKey.has_value(); }
    _bstr_t GetName() const override;

private:
    const long m_functionId;
    const IDTMStatus* m_status = nullptr;
    FunctionAvailability m_availability = FunctionAvailability::Always;
    std::optional<_bstr_t> m_labelKey;
    std::optional<_bstr_t> m_nameKey;
};

class CFunctionActiveX : public CFunctionBase, public IFunctionActiveXInfo, public IFunctionCommand
{
public:
    CFunctionActiveX(long functionId, const _bstr_t& activeXId, CUIManager& uiManager)
        : CFunctionBase(functionId), m_activeXId(activeXId), m_uiManager(uiManager)
    {
    }

    bool IsAvailable(OperationPhase phase) const override;  // not while its control is open
    _bstr_t GetActiveXId() const override { return m_activeXId; }
    void Execute(const _bstr_t& invokeId, IDTMNotification* sink) override;  // has the frame open the control

private:
    const _bstr_t m_activeXId;
    CUIManager& m_uiManager;
};

HWND ShowHtmlHelpContext(const _bstr_t& helpFile, DWORD contextId);  // null when no help window has opened
