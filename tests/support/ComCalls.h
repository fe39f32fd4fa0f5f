#pragma once

#include <gmock/gmock.h>

#include "platform/com/Com.h"

// Calls a method that ends with its yes or no, and holds the object only to call it.
template <class Interface, class... Parameters, class... Arguments>
bool Ask(IUnknown* object, HRESULT (STDMETHODCALLTYPE Interface::*method)(Parameters...),
         const Arguments&... arguments)
{
    const _com_ptr_t<_com_IIID<Interface, &__uuidof(Interface)>> target = object;
    VARIANT_BOOL answer = 1;  // neither
    EXPECT_EQ((target.GetInterfacePtr()->*method)(arguments..., &answer), S_OK);
    EXPECT_THAT(answer, testing::AnyOf(VARIANT_TRUE, VARIANT_FALSE));
    return answer == VARIANT_TRUE;
}

// Calls a method that ends with a text.
template <class Interface, class... Parameters, class... Arguments>
_bstr_t Fetch(IUnknown* object, HRESULT (STDMETHODCALLTYPE Interface::*method)(Parameters...),
              const Arguments&... arguments)
{
    const _com_ptr_t<_com_IIID<Interface, &__uuidof(Interface)>> target = object;
    _bstr_t text;
    EXPECT_EQ((target.GetInterfacePtr()->*method)(arguments..., text.GetAddress()), S_OK);
    return text;
}
