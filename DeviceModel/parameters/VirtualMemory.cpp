#include "DeviceModel/parameters/VirtualMemory.h"

#include <algorithm>
#include <optional>
#include <stdexcept>

#include "DeviceModel/parameters/CommonServices.h"
#include "DeviceModel/parameters/Parameters.h"
#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/NotificationSink.h"
#include "framework/foundation/TextFormatter.h"
#include "framework/foundation/UINotificationId.h"

namespace
{
// Nothing else is of the primitive kind.
CPrimitiveParameter* AsPrimitive(CParameterBase* parameter)
{
    const bool primitive = parameter && parameter->GetParameterKind() == EPrimitive;
    return primitive ? static_cast<CPrimitiveParameter*>(parameter) : nullptr;
}

std::optional<ParameterID> ParseId(const _bstr_t& text)
{
    try
    {
        return CConversions::to_ulong(text, 10);
    }
    catch (const std::exception&)
    {
        return {};
    }
}
}  // namespace

CVirtualMemory::CVirtualMemory(CBinaryBuffer* image, ICommonServices* commonServices, const _bstr_t& name,
                               bool online)
    : m_ownImage(image ? nullptr : std::make_unique<CBinaryBuffer>()),
      m_image(image ? image : m_ownImage.get()), m_commonServices(commonServices), m_name(name),
      m_online(online)
{
}

CVirtualMemory::~CVirtualMemory() = default;

void CVirtualMemory::AddParameter(std::unique_ptr<CParameterBase> parameter)
{
    const ParameterID id = parameter->GetId();
    const auto position = std::ranges::lower_bound(m_parameters, id, {}, &Entry::id);
    if (position != m_parameters.end() && position->id == id)
    {
        const bool noAddress = id == 0xFFFFFFFF;
        Log(noAddress ? SeverityWarning : SeverityError,
            noAddress ? L"Parameter with unknwon address used. Is this is a local varisble in a method?"
                      : L"Access violation!",
            L"PARAMETER_ID_DUPLICATE", id);
        std::swap(position->parameter, parameter);
        m_replaced.push_back(std::move(parameter));
    }
    else
        m_parameters.insert(position, {id, std::move(parameter)});
    m_addOrder.push_back(id);
}

CParameterBase* CVirtualMemory::GetParameterUnchecked(ParameterID id) const
{
    const auto position = std::ranges::lower_bound(m_parameters, id, {}, &Entry::id);
    return position != m_parameters.end() && position->id == id ? position->parameter.get() : nullptr;
}

CParameterBase* CVirtualMemory::GetParameter(ParameterID id) const
{
    CParameterBase* const parameter = GetParameterUnchecked(id);
    if (!parameter) Log(SeverityError, L"Access violation!", L"PARAMETER_ID_NOT_FOUND", id);
    return parameter;
}

CPrimitiveParameter* CVirtualMemory::GetPrimitiveParameter(ParameterID id) const
{
    CParameterBase* const parameter = GetParameter(id);
    if (!parameter) throw std::runtime_error("Parameter is unknown");
    if (CPrimitiveParameter* const primitive = AsPrimitive(parameter)) return primitive;

    Log(SeverityError, L"Type violation!", L"PARAMETER_ID_NOT_FOUND", id);
    throw std::runtime_error("Parameter is not of type primitive");
}

CPrimitiveParameter* CVirtualMemory::GetNumericParameter(ParameterID id) const
{
    CPrimitiveParameter* const parameter = GetPrimitiveParameter(id);
    if (!parameter->GetValueWrapper()->IsNumeric()) throw std::runtime_error("Parameter is not numeric");
    return parameter;
}

template <class Condition>
std::vector<ParameterID> CVirtualMemory::SelectPrimitiveParameters(Condition condition) const
{
    const CAutoLock lock(*GetLock());
    std::vector<ParameterID> ids;
    for (const Entry& entry : m_parameters)
        if (const CPrimitiveParameter* const parameter = AsPrimitive(entry.parameter.get());
            parameter && condition(*parameter))
            ids.push_back(entry.id);
    return ids;
}

std::vector<ParameterID> CVirtualMemory::GetReadableParameterIds() const
{
    return SelectPrimitiveParameters(
        [](const CPrimitiveParameter& parameter)
        {
            return parameter.GetHandling() == ParameterHandlingRead ||
                   parameter.GetHandling() == ParameterHandlingBoth;
        });
}

std::vector<ParameterID> CVirtualMemory::GetModifiedParameterIds() const
{
    return SelectPrimitiveParameters([](const CPrimitiveParameter& parameter)
                                     { return !parameter.GetValueWrapper()->IsUnchanged(); });
}

std::vector<ParameterID> CVirtualMemory::GetDifferingParameterIds(const IVirtualMemory& other) const
{
    return SelectPrimitiveParameters(
        [&other](const CPrimitiveParameter& parameter)
        {
            const CPrimitiveParameter& twin = *other.GetPrimitiveParameter(parameter.GetId());
            return !parameter.GetValueWrapper()->IsEqual(*twin.GetValueWrapper());
        });
}

std::vector<ParameterID> CVirtualMemory::GetParameterIdsWithUpdaters() const
{
    std::vector<ParameterID> ids = SelectPrimitiveParameters([](const CPrimitiveParameter& parameter)
                                                             { return parameter.HasUpdaters(); });
    std::ranges::stable_sort(ids, std::greater<long>(),
                             [this](ParameterID id) { return GetPrimitiveParameter(id)->GetUserWord(); });
    return ids;
}

CBinaryBuffer* CVirtualMemory::GetImage(ImageKind kind) const
{
    return kind == CurrentImage && m_workingCopy ? m_workingCopy.get() : m_image;
}

void CVirtualMemory::WriteValue(ParameterID id, std::span<const BYTE> octets)
{
    const CAutoLock lock(*GetLock());
    CPrimitiveParameter& parameter = *GetPrimitiveParameter(id);
    const std::span<const BYTE> current = parameter.GetRawValue();
    const bool changed = !std::ranges::equal(current, octets.first(std::min(octets.size(), current.size())));
    const bool isWhole = octets.size() >= current.size();
    if (isWhole && m_valueFilter && !m_valueFilter->Accept(parameter, octets.first(current.size())))
        parameter.SetValueValid(true);
    else
        parameter.SetRawValue(octets);
    parameter.SetTimeStamp(CParameterBase::GetCurrentTime());

    Notify(UINotifyValueChanged, id);
    if (changed)
        for (const CPrimitiveParameter* const related : parameter.GetRelatedParameters())
            Notify(UINotifyValueChanged, related->GetId());
}

void CVirtualMemory::NotifyValueChanged(ParameterID id)
{
    const CAutoLock lock(*GetLock());
    CPrimitiveParameter* const parameter = AsPrimitive(GetParameter(id));
    if (!parameter) return;
    if (const long result = parameter->OnValueChanged())
        Notify(CPrimitiveParameter::GetNotificationCode(result), id);
}

void CVirtualMemory::RunAllUpdaters(void* context)
{
    const CAutoLock lock(*GetLock());
    for (const Entry& entry : m_parameters)
        if (CPrimitiveParameter* const parameter = AsPrimitive(entry.parameter.get()))
            parameter->RunUpdatersWithContext(context);
}

void CVirtualMemory::EvaluateAllRelations()
{
    const CAutoLock lock(*GetLock());
    for (const Entry& entry : m_parameters)
    {
        CPrimitiveParameter* const parameter = AsPrimitive(entry.parameter.get());
        if (const long result = parameter ? parameter->RunUpdaters() : 0)
            Notify(CPrimitiveParameter::GetNotificationCode(result), entry.id);
    }
}

void CVirtualMemory::AddSubscriber(const _bstr_t& name)
{
    const CAutoLock lock(*GetLock());
    m_subscribers.push_back(name);
}

std::vector<_bstr_t> CVirtualMemory::GetSubscribers() const
{
    const CAutoLock lock(*GetLock());
    return m_subscribers;
}

void CVirtualMemory::Notify(long code, ParameterID id)
{
    const CAutoLock lock(*GetLock());
    if (!m_sink) return;
    const _bstr_t text = CConversions::ulong_to_bstr(id);
    for (const _bstr_t& subscriber : m_subscribers)
        if (!m_filter || m_filter->Accept(id, subscriber)) m_sink->NotifyControl(subscriber, code, text);
}

void CVirtualMemory::NotifyByText(long code, const _bstr_t& text)
{
    if (const std::optional<ParameterID> id = ParseId(text)) return Notify(code, *id);
    const CAutoLock lock(*GetLock());
    if (!m_sink) return;
    for (const _bstr_t& subscriber : m_subscribers) m_sink->NotifyControl(subscriber, code, text);
}

CCriticalSection* CVirtualMemory::GetLock() const
{
    return m_host ? m_host->GetLock() : &m_section;
}

void CVirtualMemory::BeginWorkingCopy()
{
    const CAutoLock lock(*GetLock());
    if (m_workingCopy)
        *m_workingCopy = *m_image;
    else
        m_workingCopy = std::make_unique<CBinaryBuffer>(*m_image);  // whole before another thread reads it
}

bool CVirtualMemory::RevertWorkingCopy()
{
    const CAutoLock lock(*GetLock());
    if (!IsWorkingCopyModified()) return false;

    const std::vector<ParameterID> modified = GetModifiedParameterIds();
    BeginWorkingCopy();
    // Also those that are hidden again: their limits followed the edits.
    for (const ParameterID id : modified) GetPrimitiveParameter(id)->RunUpdaters();
    return true;
}

bool CVirtualMemory::CommitWorkingCopy()
{
    const CAutoLock lock(*GetLock());
    if (!IsWorkingCopyModified()) return false;
    *m_image = *m_workingCopy;
    m_modified = true;
    return true;
}

bool CVirtualMemory::IsWorkingCopyModified() const
{
    const CAutoLock lock(*GetLock());
    return m_workingCopy && m_workingCopy->Differs(*m_image);
}

void CVirtualMemory::CopyImageTo(CBinaryBuffer& buffer) const
{
    const CAutoLock lock(*GetLock());
    buffer = *GetImage(CurrentImage);
}

void CVirtualMemory::CopyImageFrom(const CBinaryBuffer& buffer)
{
    const CAutoLock lock(*GetLock());
    *GetImage(CurrentImage) = buffer;
}

void CVirtualMemory::SetValueFilter(IValueFilter* filter)
{
    const CAutoLock lock(*GetLock());
    m_valueFilter = filter;
}

void CVirtualMemory::Log(long severity, const wchar_t* message, const wchar_t* textKey, ParameterID id) const
{
    if (!m_commonServices) return;
    m_commonServices->GetLogger()->Log(severity, message, FormatText(GetLanguageText(textKey), {id}));
}
