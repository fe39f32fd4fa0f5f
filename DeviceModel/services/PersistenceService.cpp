#include "DeviceModel/services/PersistenceService.h"

#include <algorithm>
#include <stdexcept>

#include "DeviceModel/commands/CommandSelector.h"
#include "DeviceModel/parameters/CommonServices.h"
#include "DeviceModel/parameters/Parameters.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/DTMNotification.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLDocumentWriter.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"

namespace
{
constexpr unsigned FormatVersion = 1;
}  // namespace

void CPersistenceService::RegisterAdditionalData(IPersistence& object, const _bstr_t& name)
{
    m_additionalData.emplace(ToView(name), &object);
}

IPersistence* CPersistenceService::GetAdditionalData(const _bstr_t& name) const
{
    const auto found = m_additionalData.find(ToView(name));
    return found != m_additionalData.end() ? found->second : nullptr;
}

void CPersistenceService::ForgetValues(const std::vector<ParameterID>& ids)
{
    const CAutoLock lock(*m_parameters.GetLock());
    for (const ParameterID id : ids)
    {
        const CPrimitiveParameter* const parameter =
            m_parameters.Get(OnlineDataSet)->GetPrimitiveParameter(id);
        parameter->GetValueWrapper()->CommitFrom(m_startValues);
        if (m_commands.CanBeWritten(*parameter)) m_unknown.push_back(parameter);
    }
}

_bstr_t CPersistenceService::WriteToXML()
{
    try
    {
        CXMLDocumentWriter writer;
        writer.AddElement(L"DeviceModel");
        writer.SetAttribute(L"version", _variant_t(CConversions::uint_to_bstr(FormatVersion)));
        WriteDataSets(writer);
        WriteAdditionalData(writer);
        return writer.GetXml();
    }
    catch (...)
    {
        LogCurrentFailure("CPersistenceService::WriteToXML");
        ReportError(L"Error during saving Device Model data.", L"PERSISTENCE_SERVICE_ERROR_SAVING_DATA");
        return {};
    }
}

// At the first load or save no value has come from a device or a project yet.
void CPersistenceService::FindUnknownValues()
{
    if (m_startValues.GetSize()) return;

    const IVirtualMemory& online = *m_parameters.Get(OnlineDataSet);
    m_startValues = *online.GetImage(MainImage);
    for (const ParameterID id : online.GetParameterIds())
        if (const auto* const parameter = dynamic_cast<CPrimitiveParameter*>(online.GetParameter(id));
            parameter && m_commands.CanBeWritten(*parameter))
            m_unknown.push_back(parameter);
}

void CPersistenceService::ForgetKnownValues()
{
    std::erase_if(m_unknown, [this](const CPrimitiveParameter* each) { return !HoldsStartValue(each); });
}

bool CPersistenceService::HoldsStartValue(const CPrimitiveParameter* parameter) const
{
    return parameter->GetValueWrapper()->IsEqualIn(m_startValues);
}

void CPersistenceService::WriteDataSets(CXMLDocumentWriter& writer)
{
    const CAutoLock lock(*m_parameters.GetLock());
    FindUnknownValues();
    IVirtualMemory& online = *m_parameters.Get(OnlineDataSet);
    writer.AddTextElement(L"OnlineData", online.GetImage(MainImage)->ToHexString());
    writer.AddTextElement(L"OfflineData",
                          m_parameters.Get(OfflineDataSet)->GetImage(MainImage)->ToHexString());
    online.GetBufferAdministration()->ResetModified();  // whoever takes a value back asks for that
    ForgetKnownValues();
}

void CPersistenceService::WriteAdditionalData(CXMLDocumentWriter& writer) const
{
    writer.AddElement(L"AdditionalData");
    for (const auto& [name, object] : m_additionalData)
    {
        writer.AddElement(name.c_str());
        writer.SetAttribute(name.c_str(), _variant_t(object->WriteToXML()));
        writer.EndElement();
    }
}

void CPersistenceService::ReadFromXML(const _bstr_t& text)
{
    try
    {
        const IXMLDOMDocument2Ptr document = LoadXml(text);
        const _bstr_t version =
            CXMLUtilities::GetAttributeValue(document, L"/DeviceModel", L"version", false);
        if (CConversions::to_ulong(version, 10) != FormatVersion)
            return ReportError(
                L"Error during loading Device Model data: data version mismatch or invalid data!",
                L"PERSISTENCE_SERVICE_ERROR_DATA_VERSION_MISMATCH");
        const bool isComplete = ReadDataSets(document);
        ReadAdditionalData(document);
        if (!isComplete) throw std::runtime_error("A stored data set is too short.");
    }
    catch (...)
    {
        LogCurrentFailure("CPersistenceService::ReadFromXML");
        ReportError(L"Error during loading Device Model data.", L"PERSISTENCE_SERVICE_ERROR_LOADING_DATA");
    }
}

bool CPersistenceService::ReadDataSets(IXMLDOMDocument2* document)
{
    const CAutoLock lock(*m_parameters.GetLock());
    FindUnknownValues();
    const bool isOnlineComplete = ReadDataSet(OnlineDataSet, GetText(SelectNode(document, L"//OnlineData")));
    ForgetKnownValues();
    return ReadDataSet(OfflineDataSet, GetText(SelectNode(document, L"//OfflineData"))) && isOnlineComplete;
}

// Both images get the values: a difference would count as an edit and could be written to the device.
bool CPersistenceService::ReadDataSet(DataSetId id, const _bstr_t& octets)
{
    IVirtualMemory& dataSet = *m_parameters.Get(id);
    CBinaryBuffer& image = *dataSet.GetImage(CurrentImage);
    const size_t size = image.GetSize();
    image.FromHexString(octets, false);
    const bool isComplete = image.GetSize() >= size;
    dataSet.GetBufferAdministration()->CommitWorkingCopy();
    dataSet.GetBufferAdministration()->ResetModified();
    dataSet.EvaluateAllRelations();
    return isComplete;
}

void CPersistenceService::ReadAdditionalData(IXMLDOMDocument2* document)
{
    for (const IXMLDOMNodePtr& element : SelectNodes(document, L"//AdditionalData/*"))
    {
        const _bstr_t name = GetNodeName(element);
        if (IPersistence* const object = GetAdditionalData(name))
            object->ReadFromXML(CXMLUtilities::GetAttributeValue(element, L"", name, false));
    }
}

bool CPersistenceService::IsDirty() const
{
    const CAutoLock lock(*m_parameters.GetLock());
    return m_parameters.Get(OfflineDataSet)->GetBufferAdministration()->WasModified() ||
           !std::ranges::all_of(m_unknown, [this](const auto* each) { return HoldsStartValue(each); });
}

void CPersistenceService::ResetDirty()
{
    m_parameters.Get(OfflineDataSet)->GetBufferAdministration()->ResetModified();
}

void CPersistenceService::ReportError(const wchar_t* message, const wchar_t* textKey) const
{
    m_commonServices.GetLogger()->Log(SeverityError, message, {});
    m_dtmBase.SignalError(GetLanguageText(textKey));
}
