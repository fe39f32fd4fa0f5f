/*
 * Checks that the device model survives being saved as XML and loaded again, and when it counts as
 * changed. The tests with the whole positioner model compare complete images and the dirty state;
 * the fixture uses data sets of two octets, so that the expected hex text can be written out. Each
 * image becomes hex digits in an element of its own, and other objects add their text under a
 * registered name. Loading takes the online data before the offline data, so an error in the
 * second leaves the first already replaced.
 */
#include <gmock/gmock.h>

#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "DeviceModel/services/PersistenceService.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLUtilities.h"
#include "tests/support/Text.h"
#include "tests/support/PositionerModel.h"

namespace
{
using testing::IsEmpty;

// A data set that holds two octets.
class CSmallDataSet : public CVirtualMemory
{
public:
    CSmallDataSet(const wchar_t* name, std::vector<BYTE> octets)
        : CVirtualMemory(nullptr, nullptr, name, false)
    {
        // The image belongs to the base class, so it can be filled only after that has been
        // constructed.
        GetImage(MainImage)->Assign(octets);
    }

    // The digits come out in upper case, so data loaded as "abcdef" compares as "ABCDEF".
    std::string GetOctets() const { return Text(GetImage(MainImage)->ToHexString()); }
};

// Additional data that is plain text, so a test sees exactly what the service passes in and out.
// With fails set, writing throws a _com_error, as a failing COM call would. It is not dirty at any
// time, so it adds nothing to the state of the service.
struct CText : IPersistence
{
    void ReadFromXML(const _bstr_t& read) override { text = read; }
    _bstr_t WriteToXML() override
    {
        if (fails) throw _com_error(E_FAIL);
        return text;
    }
    bool IsDirty() const override { return false; }
    void ResetDirty() override {}

    _bstr_t text;
    bool fails = false;
};

class Persistence : public testing::Test
{
protected:
    Persistence()
    {
        m_parameters.Register(&m_offline, OfflineDataSet);
        m_parameters.Register(&m_online, OnlineDataSet);
    }

    CRecordingServices m_services;
    CRecordingNotification m_frame;
    CSmallDataSet m_offline{
        L"OfflineParameters", {0x00, 0xFF}
    };
    CSmallDataSet m_online{
        L"OnlineParameters", {0x0A, 0x1B}
    };
    CParameters m_parameters;
    CCommandSelector m_commands{m_services};
    // Stands last because it is constructed with the members above. The data sets are registered
    // in the constructor body, when all of them exist.
    CPersistenceService m_service{m_services, m_parameters, m_commands, m_frame};
};

TEST(PersistenceOfAllValues, LoadsTheBytesThatWereSaved)
{
    CPositionerModel saved;
    for (const ParameterID id : saved.offline.GetReadableParameterIds()) saved.upload.AddParameter(id);
    bool cancelled = false;
    ASSERT_TRUE(saved.upload.PerformUploadFromDevice(cancelled));
    saved.online.CopyImageFrom(*saved.offline.GetImage(MainImage));  // as after every upload
    saved.online.CommitWorkingCopy();
    const _bstr_t text = saved.device.GetPersistenceService().GetPersistenceObject()->WriteToXML();

    CPositionerModel loaded;
    IPersistence& service = *loaded.device.GetPersistenceService().GetPersistenceObject();
    service.ReadFromXML(text);
    for (const DataSetId id : {OfflineDataSet, OnlineDataSet})
    {
        const IVirtualMemory& dataSet = *loaded.parameters.Get(id);
        // The images are compared as a whole, so a difference in a single octet of either data set
        // is found.
        EXPECT_TRUE(dataSet.GetImage(MainImage)->IsEqual(*saved.parameters.Get(id)->GetImage(MainImage)));
        EXPECT_THAT(dataSet.GetModifiedParameterIds(), IsEmpty());
    }
    // Visibility is compared as well, because loading has to leave the parameters in the same
    // state and not just bring back the octets.
    for (const ParameterID id : saved.offline.GetParameterIds())
        EXPECT_EQ(loaded.offline.GetPrimitiveParameter(id)->IsVisible(),
                  saved.offline.GetPrimitiveParameter(id)->IsVisible())
            << std::hex << id;
    // Loading is no change that needs saving, and writing again has to give the same text.
    EXPECT_FALSE(service.IsDirty());
    EXPECT_EQ(Text(service.WriteToXML()), Text(text));
}

TEST(PersistenceOfAllValues, CountsAReadOnceAndOnlyOfWhatCanBeWritten)
{
    constexpr Bench::Item StrategyObject = {1103};
    CPositionerModel model;
    IPersistence& service = *model.device.GetPersistenceService().GetPersistenceObject();
    const auto isDirtyAfterRead = [&](ParameterID id)
    {
        model.communication.ReadParameter(id);
        return service.IsDirty();
    };
    // Writing resets the dirty state, so what follows can come only from the read.
    service.WriteToXML();
    // The value cannot be written, so reading it is no reason to save.
    EXPECT_FALSE(isDirtyAfterRead(Ids::RB::SOFTWARE_REV));
    EXPECT_TRUE(isDirtyAfterRead(Ids::AOTB::STRATEGY));
    service.WriteToXML();
    model.positioner.SetNumber(StrategyObject, 78);
    // The device now has another number, yet this read does not count, because the parameter has
    // been read before.
    EXPECT_FALSE(isDirtyAfterRead(Ids::AOTB::STRATEGY));
}

TEST_F(Persistence, WritesWhatOthersRead)
{
    CText b, a;
    b.text = L"<B quoted=\"1\"/>";
    m_service.RegisterAdditionalData(b, L"b");
    m_service.RegisterAdditionalData(a, L"a");
    // The name is taken by then. The call is ignored and raises no error, so "b" still leads to
    // the first object.
    m_service.RegisterAdditionalData(a, L"b");
    EXPECT_EQ(m_service.GetAdditionalData(L"b"), &b) << "the first one stays";
    EXPECT_EQ(m_service.GetAdditionalData(L"c"), nullptr);

    const _bstr_t text = m_service.GetPersistenceObject()->WriteToXML();
    const IXMLDOMDocument2Ptr document = LoadXml(text);
    const auto get = [&](const wchar_t* selection)
    { return Text(CXMLUtilities::GetNodeValue(document, selection, true)); };
    EXPECT_EQ(get(L"/DeviceModel/@version"), "1");
    EXPECT_EQ(get(L"/DeviceModel/OnlineData/text()"), "0A1B");
    EXPECT_EQ(get(L"/DeviceModel/OfflineData/text()"), "00FF");
    EXPECT_EQ(get(L"/DeviceModel/AdditionalData/*[0]/@a"), "");
    // The text is XML with quotes of its own, so it has to be escaped as an attribute value and
    // come back unchanged.
    EXPECT_EQ(get(L"/DeviceModel/AdditionalData/*[1]/@b"), "<B quoted=\"1\"/>");

    // Clears the text, so that the value expected below can come only from reading.
    b.text = L"";
    m_service.ReadFromXML(text);
    EXPECT_EQ(Text(b.text), "<B quoted=\"1\"/>");
}

TEST_F(Persistence, TellsWhenItCannotWrite)
{
    CText object;
    object.fails = true;
    m_service.RegisterAdditionalData(object, L"object");
    // The exception does not reach the caller. An empty text and one error for the frame
    // application take its place.
    EXPECT_EQ(m_service.WriteToXML().length(), 0u);
    EXPECT_EQ(m_frame.TakeErrors().size(), 1u);
}

TEST_F(Persistence, ReadsOnlyWhatItUnderstands)
{
    struct Case
    {
        const char* name;
        const wchar_t* attributes;
        const wchar_t* data;
        const char* online;
        const char* offline;
        const char* error;  // in the log
    };
    // Logged when the version is a number but not the expected one. A missing or malformed version
    // gives the general message below.
    const char* const Version =
        "Error during loading Device Model data: data version mismatch or invalid data!|";
    const char* const Other = "Error during loading Device Model data.|";
    const wchar_t* const Longer = L"<OnlineData>abcdef</OnlineData><OfflineData>0102</OfflineData>";
    const wchar_t* const Short = L"<OnlineData>0102</OnlineData><OfflineData>01</OfflineData>";
    const wchar_t* const Empty = L"<OnlineData/><OfflineData/>";
    const wchar_t* const HalfAnOctet = L"<OnlineData>01</OnlineData><OfflineData>012</OfflineData>";
    const wchar_t* const OnlineOnly = L"<OnlineData>01</OnlineData>";
    // Data of the wrong length is still taken over: three octets pass without an error, while too
    // few are stored and reported. A bad version leaves both data sets as they were. With half an
    // octet offline, online has already become "01" when "012" is refused, so offline stays
    // "00FF".
    const Case cases[] = {
        {"longer, lower case",    L"version='1'",  Longer,      "ABCDEF", "0102", nullptr},
        {"too short",             L"version='1'",  Short,       "0102",   "01",   Other  },
        {"empty",                 L"version='1'",  Empty,       "",       "",     Other  },
        {"another version",       L"version='0'",  Empty,       "0A1B",   "00FF", Version},
        {"no version",            L"",             Empty,       "0A1B",   "00FF", Other  },
        {"no number",             L"version='1a'", Empty,       "0A1B",   "00FF", Other  },
        {"half an octet offline", L"version='1'",  HalfAnOctet, "01",     "00FF", Other  },
        {"no offline data",       L"version='1'",  OnlineOnly,  "01",     "00FF", Other  },
        {"no document",           L"version=",     Empty,       "0A1B",   "00FF", Other  },
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.name);
        // The case before may have replaced the octets, so both images start afresh. Otherwise
        // "00FF" and "0A1B" would not prove that nothing was loaded.
        m_offline.GetImage(MainImage)->Assign(std::vector<BYTE>{0x00, 0xFF});
        m_online.GetImage(MainImage)->Assign(std::vector<BYTE>{0x0A, 0x1B});
        // The attributes are pasted in as they are, so "version=" without a value makes the whole
        // text malformed XML.
        m_service.ReadFromXML(_bstr_t(L"<DeviceModel ") + c.attributes + L">" + c.data + L"</DeviceModel>");
        EXPECT_EQ(m_online.GetOctets(), c.online);
        EXPECT_EQ(m_offline.GetOctets(), c.offline);
        EXPECT_EQ(m_services.TakeErrors(),
                  c.error ? std::vector<std::string>{c.error} : std::vector<std::string>());
        EXPECT_EQ(m_frame.TakeErrors().size(), c.error ? 1u : 0u);
    }
}
}  // namespace
