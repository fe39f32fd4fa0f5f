#pragma once

#include <memory>

#include "DeviceModel/ui/ParameterDescriptionBuilder.h"
#include "DeviceModel/ui/UserInformation.h"

class CBrandingManager;
class IAuditService;
class ICommonServices;
class IDTMNotification;
class IOperations;
class IParameters;

// What a UI service works with. All of it outlives the service; whatever is null is done without.
struct UIEnvironment
{
    IParameters* parameters = nullptr;
    ICommonServices* commonServices = nullptr;
    IAuditService* auditService = nullptr;
    IDTMNotification* dtmBase = nullptr;
    IOperations* operations = nullptr;
};

constexpr wchar_t EmptyLayout[] = L"<UILayoutDescription />";

// Answers the user interfaces with XML documents in the current language, and takes the values that they
// send. Any thread may call: the work is done under the lock of the data sets, only edit actions run outside
// it. A request for a document of an unknown data set throws.
class IUIService
{
public:
    virtual ~IUIService() = default;

    // ViewData: the values and states of the listed controls, or of those of a view.
    virtual _bstr_t GetViewData(DataSetId dataSet, const _bstr_t& listOfControls, bool useNameAsLabel) = 0;
    virtual _bstr_t GetViewData(const IUserInformation& user, const _bstr_t& progId, DataSetId dataSet,
                                long viewId) = 0;

    // UILayoutDescription: the navigation tree of a user interface, and the controls of one of its views.
    virtual _bstr_t GetLayoutDescription(const IUserInformation& user, const _bstr_t& progId,
                                         DataSetId dataSet) = 0;
    virtual _bstr_t GetDefaultLayoutDescription(const IUserInformation& user, const _bstr_t& progId,
                                                DataSetId dataSet, long viewId) = 0;

    // ControlData.
    virtual _bstr_t GetParameterDescription(DataSetId dataSet, ParameterID id, DescriptionKind* kind,
                                            bool useNameAsLabel) = 0;
    virtual _bstr_t GetCustomParameterDescription(DataSetId dataSet, ParameterID id, bool useNameAsLabel) = 0;

    // Empty when the value was accepted, else the reason for the user. Never throws.
    virtual _bstr_t SetEngineeringValue(DataSetId dataSet, ParameterID id, const _bstr_t& value) = 0;

    // A service that could not start leaves the builder to its caller.
    virtual void
    SetCustomParameterDescriptionBuilder(std::unique_ptr<IParameterDescriptionBuilder>&& builder) = 0;

    // They return when the actions have ended. A tag that is no number ends those of its list or view.
    virtual void ExecutePreEditActions(DataSetId dataSet, const _bstr_t& layout, long viewId) = 0;
    virtual void ExecutePreEditActions(DataSetId dataSet, const _bstr_t& listOfControls) = 0;
    virtual void ExecutePostEditAction(DataSetId dataSet, ParameterID id) = 0;

    virtual void SetBrandingManager(const CBrandingManager* branding) = 0;
    virtual void SetCustomBuilderValue(DWORD ageLimit) = 0;  // seconds, or NoAgeLimit

    // For a second service that is to work like this one.
    virtual const UIEnvironment& GetEnvironment() const = 0;
    virtual const CBrandingManager* GetBrandingManager() const = 0;
    virtual DWORD GetAgeLimit() const = 0;
};
