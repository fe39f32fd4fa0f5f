/*
 * Gives the parameter tests a common fixture: an empty store, a factory that fills it and a sink
 * that records the notifications for the subscriber "UI". Tests create parameters through the
 * helpers and then compare stored bytes as hex text.
 */
#pragma once

#include <gmock/gmock.h>

#include "DeviceModel/parameters/ParameterFactory.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "DeviceModel/parameters/VirtualMemory.h"
#include "tests/support/Text.h"
#include "tests/support/RecordingSink.h"

// A store with one user interface.
class CStoreTest : public testing::Test
{
protected:
    CStoreTest()
    {
        m_store.SetNotificationSink(&m_sink);
        m_store.AddSubscriber(L"UI");
    }

    CPrimitiveParameter& Create(ParameterID id, const ParameterData& data)
    {
        return *m_factory.CreateParameter(id, data);
    }
    // Takes the number of parameters as the next id, so ids run 0, 1, 2 as long as a test creates
    // them only this way.
    CPrimitiveParameter& CreateNext(const ParameterData& data) { return Create(m_store.GetCount(), data); }

    static std::string GetStored(const CPrimitiveParameter& parameter)
    {
        const CValueWrapper& value = *parameter.GetValueWrapper();
        return Text(ToHexString({value.GetDataPointer(), value.GetSize()}));
    }
    std::string GetImage(ImageKind kind) const { return Text(m_store.GetImage(kind)->ToHexString()); }

    // The order matters: members are destroyed in reverse, so the factory goes before the store
    // and the store before the sink it points to.
    CRecordingSink m_sink;
    CVirtualMemory m_store{nullptr, nullptr, L"Test", false};
    CFFParameterFactory m_factory{&m_store, nullptr};
};
