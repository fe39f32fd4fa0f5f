/*
 * Stores a project in a memory stream and loads it into a second one, to see that the bus
 * information and the parameter values come through together. Both lie in one stream, the bus
 * information first, so trouble with it could cost the values behind it. Publishing puts the
 * current state into the project, and loading takes over what was published.
 */
#include "DeviceModel/services/PersistenceService.h"
#include "framework/documents/DeviceType.h"
#include "framework/dtm/InternalPersistenceAdapter.h"
#include "framework/dtm/PersistenceManager.h"
#include "tests/DeviceModel/management/ManagementTest.h"
#include "tests/support/FakeContainer.h"

namespace
{
// A DTM base that has nothing to store of itself.
struct CNoOwnData : IInternalPersistenceAdapter
{
    // Never dirty, so this base gives a publish no reason of its own to store anything.
    bool IsDirty() const override { return false; }
    void SetDirty() override {}
    void ClearDirty() override {}
    _bstr_t GetDeviceTypeXml() const override { return L""; }
    long GetDataSetState() const override { return 0; }
    bool IsModifiedInDevice() const override { return false; }
    void SetModifiedInDevice(bool) override {}
    void SetDataSetState(long) override {}
    void SetDeviceType(CDeviceType&) override {}
    bool IsDeviceTypeEmpty() const override { return false; }
    std::shared_ptr<CDeviceType> ReadDeviceType(const _bstr_t&) const override
    {
        return std::make_shared<CDeviceType>();
    }
};

// The bus information and, behind it, the values of the parameters, as a DTM stores them.
class CProject : IDTMBaseCallback
{
public:
    // The builder stays with the caller and has to outlive the project. The tests question it
    // after a load to see what has arrived.
    explicit CProject(CFFBusInfoBuilder& builder)
    {
        m_manager.Initialize(m_device.dtm, m_device.notification, m_container, *this, m_ownData);
        // The order of registration puts the bus information in front of the values.
        m_manager.RegisterPersistenceObject(builder);
        m_manager.RegisterPersistenceObject(m_values, EmptyText::IsFailure);
        // Two zero octets are the starting point, so a load that brings nothing cannot be mistaken
        // for the saved values.
        GetValues().Assign(std::vector<BYTE>{0, 0});
    }

    CBinaryBuffer& GetValues() { return *m_device.offline.GetImage(MainImage); }
    void Publish(bool force) { m_manager.Publish(false, force); }

    void LoadFrom(CProject& saved)
    {
        const IStreamPtr stream = CStreamWrapper::CreateMemoryStream();
        saved.m_manager.WriteToStream(stream, true);
        // Writing leaves the position at the end of the stream, where a read would find nothing.
        CStreamWrapper(stream).ResetSeekPointer();
        m_manager.ReadFromStream(stream);
    }

private:
    bool Callback_IsDeviceTypeSupported(CDeviceType&) override { return true; }

    // The services below are built from parts of the device, so it is declared before them and
    // destroyed after them.
    CDeviceConnection m_device;
    CPersistenceService m_values{m_device.services, m_device.parameters,
                                 m_device.communication.GetCommandSelector(), m_device.notification};
    CFakeContainer m_container;
    CNoOwnData m_ownData;
    CPersistenceManager m_manager;
};

using BusInfoInProject = CManagementTest;

TEST_F(BusInfoInProject, DoesNotCostTheParametersWhenTheTemplateWasMissing)
{
    CFFBusInfoBuilder broken(L".\\XML\\Missing.xml");
    CProject saved(broken);
    saved.GetValues().Assign(std::vector<BYTE>{0x12, 0x34});
    saved.Publish(true);

    CProject loaded(m_builder);
    loaded.LoadFrom(saved);
    // The octets 0x12 and 0x34 come back as "1234", although the builder that was saved in front
    // of them had no template.
    EXPECT_EQ(Text(loaded.GetValues().ToHexString()), "1234");
    EXPECT_EQ(m_builder.GetThisNode(), 32);
}

TEST_F(BusInfoInProject, IsStoredWithTheNextPublishAfterANewAddress)
{
    CProject saved(m_builder);
    saved.Publish(true);
    // The forced publish before has stored the old address. This one is not forced, so it is the
    // changed address that makes it store again.
    m_builder.SetNodeId(40);
    saved.Publish(false);

    // A fresh builder, because m_builder holds the 40 already and would prove nothing.
    CFFBusInfoBuilder builder;
    CProject loaded(builder);
    loaded.LoadFrom(saved);
    EXPECT_EQ(builder.GetNodeId(), 40);
}
}  // namespace
