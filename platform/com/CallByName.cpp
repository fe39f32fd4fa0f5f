/*
 * Calls a COM method through IDispatch in two steps: the name is turned into an id, then Invoke
 * runs it. Failures come back as an HRESULT, with an exception reduced to its code.
 */
#include "platform/com/CallByName.h"

#include <iterator>
#include <vector>

namespace
{
// Takes over the exception's texts.
HRESULT TakeResult(EXCEPINFO& exception)
{
    // The server may put off filling in the texts and code, so this comes before they are read.
    if (exception.pfnDeferredFillIn) exception.pfnDeferredFillIn(&exception);
    for (BSTR text : {exception.bstrSource, exception.bstrDescription, exception.bstrHelpFile})
        const _bstr_t owner(text, false);
    // A server may set only wCode and leave scode at 0, which must not pass for success.
    return FAILED(exception.scode) ? exception.scode : DISP_E_EXCEPTION;
}
}  // namespace

HRESULT CallByName(IDispatch& object, const wchar_t* name, std::initializer_list<_variant_t> arguments,
                   _variant_t* result)
{
    DISPID id = DISPID_UNKNOWN;
    const HRESULT found =
        object.GetIDsOfNames(IID_NULL, const_cast<LPOLESTR*>(&name), 1, LOCALE_NEUTRAL, &id);
    if (FAILED(found)) return found;

    // IDispatch wants the last argument first: (a, b) is passed as b, a. These plain copies free
    // nothing; the caller's list keeps the values alive.
    std::vector<VARIANT> reversed(std::rbegin(arguments), std::rend(arguments));  // borrowed
    DISPPARAMS parameters{reversed.data(), nullptr, static_cast<UINT>(reversed.size()), 0};
    const WORD kind = result ? DISPATCH_METHOD | DISPATCH_PROPERTYGET : DISPATCH_METHOD;
    EXCEPINFO exception{};
    UINT wrongArgument = 0;
    const HRESULT called = object.Invoke(id, IID_NULL, LOCALE_NEUTRAL, kind, &parameters,
                                         result ? result->GetAddress() : nullptr, &exception, &wrongArgument);
    return called == DISP_E_EXCEPTION ? TakeResult(exception) : called;
}
