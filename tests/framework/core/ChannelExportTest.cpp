/*
 * Checks which channels a DTM shows to the frame after the export service was given a list of
 * parameter ids. GetChannels reads them the way a frame does, by following the channel references
 * in the DTM's parameter document, and Describe builds the document expected for one parameter.
 * The DTM is created but not connected, so none of this needs a device.
 */
#include "tests/framework/core/CoreTest.h"

#include "DeviceModel/model/FFDeviceModel.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "framework/FF/FFH1XMLBuilder.h"
#include "framework/documents/DeviceType.h"
#include "tests/support/Parsed.h"

namespace
{
class ChannelExport : public CCoreTest
{
protected:
    // What the frame gets to know of each channel.
    std::vector<std::string> GetChannels()
    {
        IFdtChannelCollectionPtr channels;
        EXPECT_EQ(IDtmChannelPtr(frame.GetDtm())->GetChannels(&channels), S_OK);
        const _bstr_t parameters = Fetch(frame.GetDtm(), &IDtmParameter::GetParameters, _bstr_t(L"FDT"));

        std::vector<std::string> documents;
        // The references are the keys into the collection, so a reference without a channel behind
        // it fails at Item.
        for (const IXMLDOMNodePtr& id : SelectNodes(LoadXml(parameters), L"//fdt:ChannelReference/@idref"))
        {
            IFdtChannelPtr channel;
            EXPECT_EQ(channels->Item(_variant_t(GetNodeValue(id)), &channel), S_OK);
            documents.push_back(Parsed(Fetch(channel, &IFdtChannel::GetChannelParameters, _bstr_t(L"FDT"),
                                             _bstr_t(L"036D1691-387B-11D4-86E1-00E0987270B9"))));
        }
        return documents;
    }

    std::string Describe(ParameterID id, const _bstr_t& number, const _bstr_t& dataType)
    {
        const CDeviceType& type = core->GetDeviceType();
        const _bstr_t name = core->GetDeviceModel().GetParameters().GetParameter(id)->GetName();
        // The eight placeholders take the eight values in order, which is why the name is given
        // three times: for the version information, the tag and the id.
        return Parsed(FillRequestForm(L"<FDT xmlns='x-schema:FdtFFChannelParameterSchema.xml' "
                                      L"xmlns:fdt='x-schema:FDTDataTypesSchema.xml'>"
                                      L"<FDTChannelType><fdt:VersionInformation name='$' vendor='$' "
                                      L"version='$' date='$'/></FDTChannelType>"
                                      L"<FDTChannel fdt:tag='$_Id' fdt:id='$_Id' number='$' dataType='$' "
                                      L"protectedByChannelAssignment='0' fdt:signalType='output'/></FDT>",
                                      {name, type.GetVerInfo_Vendor(), type.GetVerInfo_Version(),
                                       type.GetVerInfo_Date(false), name, name, number, dataType}));
    }
};

TEST_F(ChannelExport, NumbersAChannelForEachParameterUpToAFailure)
{
    Create();
    CFFExportService& service = core->GetDeviceModel().GetExportService();
    EXPECT_FALSE(service.CreateChannels(*core, core->GetDeviceType()));
    EXPECT_THAT(GetChannels(), testing::IsEmpty());

    const ParameterID unknown = 1;
    // The unknown id stands third. STRATEGY and PD_TAG get the numbers 1 and 2 and stay after the
    // failure, while ALERT_KEY, valid but behind it, gets no channel.
    for (const ParameterID id : {Ids::AOTB::STRATEGY, Ids::Device::PD_TAG, unknown, Ids::AOTB::ALERT_KEY})
        service.AddChannelParameter(id);
    EXPECT_FALSE(service.CreateChannels(*core, core->GetDeviceType()));
    EXPECT_THAT(GetChannels(),
                testing::UnorderedElementsAre(Describe(Ids::AOTB::STRATEGY, L"1", L"Unsigned16"),
                                              Describe(Ids::Device::PD_TAG, L"2", L"Visible")));
}
}  // namespace
