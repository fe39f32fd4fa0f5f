/*
 * Wraps the COM interfaces of a DTM in calls that return plain values and turn failures into
 * exceptions. Attach asks the given object for its base services and those for the two other
 * interfaces, and Detach sets all three back to null. Calls go through Hold, which throws while
 * there is no interface, and CallForText and CallForFlag unpack the results. Where an answer
 * depends on the level, SelectLevel runs first. Reads of values also compare m_changeCount before
 * and after, which SetEngineeringValue and a cancelled edit session raise.
 */
#include "online_ui/edit/DtmAccess.h"

#include "online_ui/parameters/ParameterDescriptor.h"

namespace
{
// A null object gives a null pointer, and so does E_NOINTERFACE; another failure throws.
template <class Pointer>
Pointer FindInterface(IUnknown* object)
{
    Pointer found;
    if (!object) return found;
    const HRESULT result = object->QueryInterface(found.GetIID(), reinterpret_cast<void**>(&found));
    if (result != E_NOINTERFACE) _com_util::CheckError(result);
    return found;
}

// A reference for the time of a call, during which the control may be closed.
template <class Pointer>
Pointer Hold(const Pointer& object)
{
    if (!object) _com_issue_error(E_POINTER);
    return object;
}

// Calls an operation whose last argument is its result.
template <class Pointer, class Operation, class... Arguments>
_bstr_t CallForText(const Pointer& object, Operation operation, const Arguments&... arguments)
{
    _bstr_t text;
    // The temporary from Hold lives until the whole statement ends, so the interface outlasts the
    // call even if Detach clears the member meanwhile.
    _com_util::CheckError((Hold(object).GetInterfacePtr()->*operation)(arguments..., text.GetAddress()));
    return text;
}

template <class Pointer, class Operation, class... Arguments>
bool CallForFlag(const Pointer& object, Operation operation, const Arguments&... arguments)
{
    VARIANT_BOOL flag = VARIANT_FALSE;
    _com_util::CheckError((Hold(object).GetInterfacePtr()->*operation)(arguments..., &flag));
    // VARIANT_TRUE is -1, not 1, so the flag is compared with VARIANT_FALSE.
    return flag != VARIANT_FALSE;
}

constexpr VARIANT_BOOL InTurn = VARIANT_FALSE;    // not ahead of the requests that wait
constexpr VARIANT_BOOL OnlyOurs = VARIANT_FALSE;  // not those of other user interfaces
}  // namespace

void CDtmAccess::Attach(IUnknown* dtm, const _bstr_t& progId)
{
    m_services = FindInterface<IDTMBaseServicesPtr>(dtm);
    // Asked of m_services, not of dtm: without base services the two others become null as well.
    m_parameterAccess = FindInterface<IParameterAccessPtr>(m_services);
    m_userInteraction = FindInterface<IUserInteractionPtr>(m_services);
    m_progId = progId;
}

void CDtmAccess::Detach()
{
    // Null runs through FindInterface and releases the three interfaces, while the program ID
    // stays as it was.
    Attach(nullptr, m_progId);
}

_bstr_t CDtmAccess::GetDtmInfo() const
{
    return CallForText(m_services, &IDTMBaseServices::GetDTMInfo);
}

std::optional<_variant_t> CDtmAccess::GetItem(const _bstr_t& name) const
{
    _variant_t value;
    // Only a refusal by the DTM ends as nullopt; without a DTM, Hold still throws.
    if (FAILED(Hold(m_services)->GetItem(name, &value))) return std::nullopt;
    return value;
}

_bstr_t CDtmAccess::GetItemText(const _bstr_t& name) const
{
    _variant_t value = GetItem(name).value_or(_variant_t());
    // The empty variant of a refused item converts to an empty text. Without VARIANT_ALPHABOOL a
    // VARIANT_TRUE would become "-1".
    _com_util::CheckError(VariantChangeType(&value, &value, VARIANT_ALPHABOOL, VT_BSTR));
    return value.bstrVal;
}

void CDtmAccess::SetItem(const _bstr_t& name, const _variant_t& value) const
{
    VARIANT_BOOL isTaken = VARIANT_FALSE;
    Hold(m_services)->SetItem(name, value, &isTaken);
}

void CDtmAccess::CloseRequest(const _bstr_t& invokeId) const
{
    Hold(m_services)->CloseRequest(invokeId);
}

void CDtmAccess::AllowIdentityCheck() const
{
    GetItem(L"IsIdentityCheckNeeded");  // being asked, the DTM gives the device another chance
}

// The DTM has one level for all its controls, so each call whose answer depends on it brings its own, and
// fails without it.
void CDtmAccess::SelectLevel() const
{
    const _bstr_t item = m_isDeviceLevel ? L"ShowDeviceLevelUI" : L"ShowBlockLevelUI";
    // The flag is dropped, but a failing result throws, so the call that needs the level is then
    // not made.
    CallForFlag(m_services, &IDTMBaseServices::SetItem, item, _variant_t(0L));
}

_bstr_t CDtmAccess::GetLayoutDescription() const
{
    SelectLevel();
    return CallForText(m_parameterAccess, &IParameterAccess::GetLayoutDescription, m_progId, UIModeOnline);
}

_bstr_t CDtmAccess::GetBlockLevelLayout(long viewId) const
{
    SelectLevel();
    return CallForText(m_parameterAccess, &IParameterAccess::GetBlockLevelLayout, m_progId, UIModeOnline,
                       viewId);
}

// Asked anew when the user has gone on inside the call: else a field would fall back to an earlier keystroke.
template <class Call>
_bstr_t CDtmAccess::GetPresentValues(Call call) const
{
    // If m_changeCount is 4 before the call and a keystroke makes it 5 meanwhile, the values are
    // dropped and asked for again; with 5 before and after, they are returned. The count is taken
    // after SelectLevel, so a change during that step costs no extra pass.
    for (;;)
    {
        SelectLevel();
        const unsigned changeCount = m_changeCount;
        const _bstr_t values = call();
        if (m_changeCount == changeCount) return values;
    }
}

_bstr_t CDtmAccess::GetControlsData(const _bstr_t& listOfControls) const
{
    const auto get = [&] {
        return CallForText(m_parameterAccess, &IParameterAccess::GetControlsData, UIModeOnline,
                           listOfControls);
    };
    return GetPresentValues(get);
}

_bstr_t CDtmAccess::GetParameterDescription(ParameterID id) const
{
    // Hold is inside the lambda, so each pass looks at the member anew, and a Detach in between
    // ends the loop with an exception.
    return GetPresentValues([&] { return DescribeParameter(Hold(m_parameterAccess), UIModeOnline, id); });
}

_bstr_t CDtmAccess::SetEngineeringValue(ParameterID id, const _bstr_t& value) const
{
    // Raised before the call, so that a call that throws counts as a change too. Only equality is
    // tested, so a wrap to 0 does no harm.
    ++m_changeCount;
    return CallForText(m_parameterAccess, &IParameterAccess::SetEngineeringValue, UIModeOnline, id, value);
}

bool CDtmAccess::ReadParameter(ParameterID id) const
{
    return CallForFlag(m_parameterAccess, &IParameterAccess::ReadWriteParameters, UIModeOnline, m_requester,
                       id, InTurn);
}

bool CDtmAccess::QueueParameterWrite(ParameterID id) const
{
    return CallForFlag(m_parameterAccess, &IParameterAccess::QueueParameterWrite, UIModeOnline, m_requester,
                       id, InTurn);
}

bool CDtmAccess::ManageEditSession(EditSessionRequestType type, const _bstr_t& data) const
{
    if (type == EditSessionRequestType::PreEditAction) SelectLevel();
    // Cancelling changes the working copy as typing does, so values being fetched around it must
    // be asked for again.
    if (type == EditSessionRequestType::Cancel) ++m_changeCount;
    return CallForFlag(m_parameterAccess, &IParameterAccess::ManageEditSession, UIModeOnline,
                       static_cast<long>(type), data);
}

void CDtmAccess::CancelParameterReads() const
{
    CallForFlag(m_parameterAccess, &IParameterAccess::CancelParameterReads, m_requester, OnlyOurs);
}

void CDtmAccess::ShowMessage(UserMessageType type, const _bstr_t& title, const _bstr_t& text) const
{
    _com_util::CheckError(Hold(m_userInteraction)->ShowMessage(type, title, text));
}

UserMessageAnswer CDtmAccess::AskUser(const _bstr_t& title, const _bstr_t& text, UserMessageButtons buttons,
                                      UserMessageDefault defaultButton) const
{
    // Stays the answer if the call succeeds without setting one.
    long answer = AnswerNone;
    _com_util::CheckError(
        Hold(m_userInteraction)->AskUser(MessageQuestion, title, text, buttons, defaultButton, &answer));
    return static_cast<UserMessageAnswer>(answer);
}
