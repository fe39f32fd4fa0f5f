/*
 * Turns the parameters collected by AddChannelParameter into channels of the DTM. CreateChannels
 * walks them in the order they were added, and CreateChannel makes the COM object, gives it id,
 * protocol and an XML description, and adds it to the DTM. The description is a template whose
 * empty attributes BuildChannelParameters fills from the parameter, the device type and the
 * running channel number. That number is a member, set by the loop before the description is
 * built.
 */
#include "DeviceModel/model/FFExportService.h"

#include "DeviceModel/parameters/Parameters.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "framework/documents/DeviceType.h"
#include "framework/dtm/base/DTMBase.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/WordTable.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"

namespace
{
constexpr wchar_t ProtocolId[] = L"036D1691-387B-11D4-86E1-00E0987270B9";
constexpr wchar_t ProtocolName[] = L"FF H1";

// The neighbouring literals form one string. BuildChannelParameters finds the two elements to fill
// by their paths, so a change of structure or prefix here has to be made there too. The attributes
// protectedByChannelAssignment and fdt:signalType are not touched later and are the same for every
// channel.
constexpr wchar_t ChannelTemplate[] =
    L"<?xml version='1.0'?>"
    L"<FDT xmlns='x-schema:FdtFFChannelParameterSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml'"
    L" xmlns:fftypes='x-schema:FdtFFDataTypesSchema.xml'>"
    L"<FDTChannelType><fdt:VersionInformation name='' vendor='' version='' date=''/></FDTChannelType>"
    L"<FDTChannel fdt:tag='' fdt:id='' protectedByChannelAssignment='0' number='0' dataType=''"
    L" fdt:signalType='output'/>"
    L"</FDT>";

// The mapping goes one way only, as several types share a word. Types of 24 bits take the 32-bit
// name, enumerations take the unsigned type of their width, and float and double are both
// FloatingPoint. EBitEnum24, for example, becomes Unsigned32.
constexpr CWord<EValueType> FFDataTypes[] = {
    {EUInt8,       L"Unsigned8"    },
    {EUInt16,      L"Unsigned16"   },
    {EUInt24,      L"Unsigned32"   },
    {EUInt32,      L"Unsigned32"   },
    {EInt8,        L"Integer8"     },
    {EInt16,       L"Integer16"    },
    {EInt24,       L"Integer32"    },
    {EInt32,       L"Integer32"    },
    {EFloat,       L"FloatingPoint"},
    {EDouble,      L"FloatingPoint"},
    {EEnum8,       L"Unsigned8"    },
    {EEnum16,      L"Unsigned16"   },
    {EEnum24,      L"Unsigned32"   },
    {EEnum32,      L"Unsigned32"   },
    {EBitEnum8,    L"Unsigned8"    },
    {EBitEnum16,   L"Unsigned16"   },
    {EBitEnum24,   L"Unsigned32"   },
    {EBitEnum32,   L"Unsigned32"   },
    {EOctetString, L"Octet"        },
    {EDate,        L"Date"         },
    {ETime,        L"Time"         },
    {EFFVisible,   L"Visible"      },
    {EFFTimeValue, L"TimeValue"    },
    {EBoolean,     L"Boolean"      },
};

// The DTM's list, the channel's configuration and the XML must agree on this id, so it is formed
// in one place. A parameter named OUT gives OUT_Id.
_bstr_t GetChannelId(const CPrimitiveParameter& parameter)
{
    return parameter.GetName() + L"_Id";
}
}  // namespace

bool CFFExportService::CreateChannels(CDTMBase& dtm, const CDeviceType& deviceType)
{
    const auto create = [&]
    {
        for (const ParameterID id : m_channelParameters)
        {
            // Raised before the channel is made, because BuildChannelParameters reads it; the
            // first channel thus gets 1, although the template says 0. It is not reset, so a later
            // call goes on counting.
            ++m_channelNumber;
            CreateChannel(dtm, deviceType, id);
        }
        // An empty list gives false without any failure having occurred.
        return !m_channelParameters.empty();
    };
    return GuardResult("CFFExportService::CreateChannels", false, create);
}

void CFFExportService::CreateChannel(CDTMBase& dtm, const CDeviceType& deviceType, ParameterID id) const
{
    // The id has to belong to a primitive parameter, since the result is dereferenced at once.
    const CPrimitiveParameter& parameter = *GetParameters().GetPrimitiveParameter(id);
    const _bstr_t channelId = GetChannelId(parameter);

    IFdtChannelPtr channel;
    dtm.CreateChannel(channel, ChannelWithProtection, dtm, nullptr, nullptr, 0);
    // This is another interface of the same COM object, so what is set through it applies to the
    // channel that is added below.
    const IChannelConfigurationPtr configuration = channel;
    configuration->SetChannelId(channelId);
    configuration->AddSupportedProtocol(_bstr_t(ProtocolId), _bstr_t(ProtocolName));
    configuration->SetParameterXML(BuildChannelParameters(parameter, deviceType));
    // Added last, so that the DTM does not receive a half-configured channel when one of the steps
    // above throws.
    dtm.AddChannel(channelId, channel);
}

_bstr_t CFFExportService::BuildChannelParameters(const CPrimitiveParameter& parameter,
                                                 const CDeviceType& deviceType) const
{
    const IXMLDOMDocument2Ptr document = LoadXml(ChannelTemplate);

    const IXMLDOMNodePtr version = SelectNode(document, L"/FDT/FDTChannelType/fdt:VersionInformation");
    CXMLUtilities::SetAttribute(version, L"name", parameter.GetName());
    CXMLUtilities::SetAttribute(version, L"vendor", deviceType.GetVerInfo_Vendor());
    CXMLUtilities::SetAttribute(version, L"version", deviceType.GetVerInfo_Version());
    CXMLUtilities::SetAttribute(version, L"date", deviceType.GetVerInfo_Date(false));

    const IXMLDOMNodePtr channel = SelectNode(document, L"/FDT/FDTChannel");
    CXMLUtilities::SetAttribute(channel, L"fdt:id", GetChannelId(parameter));
    CXMLUtilities::SetAttribute(channel, L"fdt:tag", GetChannelId(parameter));
    // The method is const and takes the number as CreateChannels left it.
    CXMLUtilities::SetAttribute(channel, L"number", CConversions::ulong_to_bstr(m_channelNumber));
    CXMLUtilities::SetAttribute(channel, L"dataType", GetFFDataTypeName(parameter.GetValueType()));
    return GetXml(document);
}

_bstr_t CFFExportService::GetFFDataTypeName(EValueType type)
{
    // A type that the table lacks gives the word other instead of an error.
    return FindWord(FFDataTypes, type, L"other");
}
