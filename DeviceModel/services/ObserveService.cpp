/*
 * Keeps the ids of the observed parameters in the order they were added and notifies the user
 * interfaces when the list changes. The notification carries no ids; GetObserveUIParams builds the
 * current list as XML from the online data set.
 */
#include "DeviceModel/services/ObserveService.h"

#include <algorithm>

#include "DeviceModel/parameters/Parameters.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/NotificationSink.h"
#include "framework/foundation/UINotificationId.h"
#include "framework/foundation/XMLDocumentWriter.h"
#include "framework/foundation/XMLSelection.h"

void CObserveService::AddObservedParameter(ParameterID id)
{
    // An id already in the list is ignored, without a notification.
    if (std::ranges::count(m_observed, id)) return;
    m_observed.push_back(id);
    NotifyUserInterfaces();
}

void CObserveService::RemoveObservedParameter(ParameterID id)
{
    if (std::erase(m_observed, id)) NotifyUserInterfaces();
}

_bstr_t CObserveService::GetObserveUIParams() const
{
    const IParameters& parameters = m_environment.GetParameters();
    // Held until the document is complete, so that names, labels and units come from one state of
    // the data set.
    const CAutoLock lock(*parameters.GetLock());
    const IVirtualMemory& dataSet = *parameters.Get(OnlineDataSet);
    CXMLDocumentWriter writer;
    writer.AddElement(L"ObserveUIParams");
    for (const ParameterID id : m_observed)
    {
        const CParameterBase* const parameter = dataSet.GetParameter(id);
        // An id that the online data set does not have is left out of the document but stays
        // observed.
        if (!parameter) continue;
        writer.AddElement(L"Parameter");
        writer.SetAttribute(L"parameterID", _variant_t(CConversions::ulong_to_bstr(id)));
        writer.SetAttribute(L"name", _variant_t(parameter->GetName()));
        writer.SetAttribute(L"label", _variant_t(parameter->GetLabelText()));
        writer.SetAttribute(L"unit", _variant_t(parameter->GetUnitText()));
        writer.EndElement();
    }
    return GetXml(writer.GetDocument());
}

void CObserveService::NotifyUserInterfaces() const
{
    m_environment.GetUIManager().NotifyAllControls(UINotifyObservedParameters, L"");
}
