/*
 * Tests the registry that holds several data sets by id and presents one of them as the current
 * one. A plain selection is shared by the threads, while a scoped one applies to its own thread
 * until the scope ends. Failed selections throw and leave the current data set as it was.
 */
#include "DeviceModel/parameters/Parameters.h"

#include <gtest/gtest.h>

#include <thread>

#include "tests/support/Text.h"

class Parameters : public testing::Test
{
protected:
    Parameters()
    {
        EXPECT_TRUE(m_registry.Register(&m_online, OnlineDataSet));
        EXPECT_TRUE(m_registry.Register(&m_offline, OfflineDataSet));
        m_registry.Select(OnlineDataSet);
    }

    CVirtualMemory m_online{nullptr, nullptr, L"OnlineParameters", true};
    CVirtualMemory m_offline{nullptr, nullptr, L"OfflineParameters", false};
    // Declared after the data sets, so it is destroyed before them; it refers to them by address.
    CParameters m_registry;
};

TEST_F(Parameters, WorksAsTheCurrentDataSet)
{
    EXPECT_TRUE(m_registry.IsOnline());
    m_registry.Select(OfflineDataSet);
    EXPECT_EQ(Text(m_registry.GetName()), "OfflineParameters");
    EXPECT_EQ(m_registry.GetCurrentId(), OfflineDataSet);
    m_registry.SelectByName(&m_online);
    EXPECT_EQ(m_registry.GetCurrent(), &m_online);

    // The id is already taken, so the registration is refused and the first data set keeps it.
    EXPECT_FALSE(m_registry.Register(&m_offline, OnlineDataSet));
    EXPECT_THROW(m_registry.Select(ManagementDataSet), std::runtime_error);
    EXPECT_EQ(m_registry.GetCurrent(), &m_online);
    // Registered data sets share the lock of the registry.
    EXPECT_EQ(m_offline.GetLock(), m_registry.GetLock());
    EXPECT_EQ(m_offline.GetDataSetId(), OfflineDataSet);
    EXPECT_THROW(CParameters().GetName(), std::runtime_error) << "nothing is selected";
}

TEST_F(Parameters, SelectsADataSetForOneThread)
{
    // A new thread has no scope of its own and therefore sees the shared selection. The join makes
    // the result ready to read.
    const auto currentOfAnotherThread = [this]
    {
        IVirtualMemory* current = nullptr;
        std::thread([&] { current = m_registry.GetCurrent(); }).join();
        return current;
    };
    {
        const CScopedDataSet outer(m_registry, OfflineDataSet);
        EXPECT_EQ(m_registry.GetCurrent(), &m_offline);
        EXPECT_EQ(currentOfAnotherThread(), &m_online);
        {
            const CScopedDataSet inner(m_registry, OnlineDataSet);
            EXPECT_EQ(m_registry.GetCurrent(), &m_online);
            // Within a scope even Select changes only the thread's own choice, and that choice
            // ends with the scope.
            m_registry.Select(OfflineDataSet);
            EXPECT_EQ(currentOfAnotherThread(), &m_online)
                << "the selection within a scope concerns its thread alone";
        }
        EXPECT_EQ(m_registry.GetCurrent(), &m_offline);
        // A scope that cannot be opened must leave the enclosing one in force.
        EXPECT_THROW(CScopedDataSet(m_registry, ManagementDataSet), std::runtime_error);
        EXPECT_EQ(m_registry.GetCurrent(), &m_offline);
    }
    EXPECT_EQ(m_registry.GetCurrent(), &m_online);
}
