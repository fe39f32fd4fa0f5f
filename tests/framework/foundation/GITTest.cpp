/*
 * Passes interfaces between two apartments as cookies and checks on which thread each call
 * arrives. The main thread calls an object of the other apartment, which calls back before it
 * returns. Unknown and revoked cookies and unsupported interfaces are covered too.
 */
#include "framework/foundation/GIT.h"

#include <gtest/gtest.h>

#include "framework/foundation/ProcessObjects.h"
#include "tests/framework/foundation/Apartment.h"
#include "tests/support/Failure.h"

namespace
{
// Fetches the interface on the calling thread each time, because a pointer is valid only in its
// own apartment.
bool Call(DWORD cookie, const _bstr_t& systemTag)
{
    VARIANT_BOOL result = VARIANT_FALSE;
    return GetGIT().Get<IFdtContainer>(cookie)->LockDataSet(systemTag, &result) == S_OK && result;
}

TEST(GIT, TwoApartmentsCallEachOther)
{
    DWORD frameThread = 0;
    _bstr_t heard;
    const IFdtContainerPtr frame = CContainer::Create(
        [&](const _bstr_t& systemTag)
        {
            frameThread = GetCurrentThreadId();
            heard = systemTag;
            return true;
        });
    const DWORD frameCookie = GetGIT().RegisterInterface(frame, __uuidof(IFdtContainer));

    DWORD otherThread = 0;
    DWORD otherCookie = 0;
    // Created after the variables that its thread captures, and so destroyed before them. Its
    // constructor waits for the lambda, so otherCookie is set when it returns.
    const CApartment other(
        [&]
        {
            const IFdtContainerPtr object = CContainer::Create(
                [&](const _bstr_t& systemTag)
                {
                    otherThread = GetCurrentThreadId();
                    // The main thread is still inside its own call at this moment and has to serve
                    // this one meanwhile, or both would wait for each other.
                    return Call(frameCookie, systemTag + L" called back");
                });
            // The local pointer ends with the lambda. From then on the registration keeps the
            // object alive.
            otherCookie = GetGIT().RegisterInterface(object, __uuidof(IFdtContainer));
        });

    EXPECT_TRUE(Call(otherCookie, L"valve 7"));
    EXPECT_STREQ(heard, L"valve 7 called back");
    EXPECT_EQ(frameThread, GetCurrentThreadId());
    EXPECT_NE(otherThread, frameThread);

    GetGIT().RevokeInterface(otherCookie);
    // Revoking a cookie twice does no harm.
    GetGIT().RevokeInterface(otherCookie);
    GetGIT().RevokeInterface(frameCookie);
    EXPECT_FALSE(GetGIT().Get<IFdtContainer>(otherCookie));
    EXPECT_FALSE(GetGIT().Get<IFdtContainer>(0));
}

TEST(GIT, RefusesAnInterfaceThatTheObjectLacks)
{
    // The function may be empty because LockDataSet is not called.
    const IFdtContainerPtr object = CContainer::Create({});
    const CBaseException failure =
        GetFailure([&] { GetGIT().RegisterInterface(object, __uuidof(IFdtCommunication)); });
    EXPECT_EQ(failure.GetErrorCode(), ErrorInterfaceNotRegistered);
}
}  // namespace
