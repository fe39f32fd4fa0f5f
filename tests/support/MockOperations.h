/*
 * Lets a test expect calls to the method layer and choose their results without running a method.
 * Where no action is set, GoogleMock returns false from the bool calls and null from the two that
 * give an IMethod.
 */
#pragma once

#include <gmock/gmock.h>

#include "DeviceModel/parameters/Operations.h"

class CMockOperations : public IOperations
{
public:
    MOCK_METHOD(bool, StartMethod, (DWORD, const _bstr_t&), (override));
    MOCK_METHOD(bool, StartMethodByName, (const _bstr_t&, const _bstr_t&, const std::function<bool()>&),
                (override));
    MOCK_METHOD(bool, CancelMethod, (const _bstr_t&), (override));
    MOCK_METHOD(bool, CanCloseWithoutAbortMethods, (), (const, override));
    MOCK_METHOD(bool, MethodResponse, (const _bstr_t&), (override));
    MOCK_METHOD(IMethod*, GetMethod, (DWORD), (const, override));
    MOCK_METHOD(IMethod*, GetMethodByName, (const _bstr_t&), (const, override));
    MOCK_METHOD(bool, IsMethodRunning, (), (const, override));
};
