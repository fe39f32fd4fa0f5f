/*
 * Describes a parameter as a ControlData element with its identity, value, limits, choices and
 * state. Describe sets defaults first, lets DescribeByKind overwrite them with what the parameter
 * says, and ends with the state from GetParameterState. The order counts, because a later Set
 * replaces an earlier one. The entry points that take an id fall back to an empty description when
 * the parameter is unknown or describing it fails. GetParameterState writes no XML and also serves
 * callers that need the state alone.
 */
#include "DeviceModel/ui/ParameterDescriptionBuilder.h"

#include "DeviceModel/capabilities/DirectoryHelper.h"
#include "DeviceModel/parameters/BinaryBuffer.h"
#include "DeviceModel/parameters/EnumParameter.h"
#include "DeviceModel/parameters/ImageParameter.h"
#include "DeviceModel/parameters/IndexParameter.h"
#include "DeviceModel/parameters/NumericParameter.h"
#include "DeviceModel/parameters/StringParameter.h"
#include "DeviceModel/parameters/VirtualMemory.h"
#include "DeviceModel/ui/UIElement.h"
#include "DeviceModel/ui/UILayoutXMLBuilder.h"
#include "DeviceModel/ui/ValueTypes.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/TextFormatter.h"
#include "framework/foundation/WordTable.h"
#include "framework/foundation/XMLUtilities.h"

namespace
{
constexpr wchar_t ControlData[] = L"ControlData";

// What every description begins with.
constexpr std::pair<const wchar_t*, const wchar_t*> CommonAttributes[] = {
    {L"tag",       L"" },
    {L"name",      L"" },
    {L"label",     L"" },
    {L"value",     L"" },
    {L"unit",      L"" },
    {L"dynamic",   L"0"},
    {L"available", L"1"},
    {L"enabled",   L"1"},
    {L"modified",  L"0"},
};

// A handling that matches no row is written as ParameterHandlingNone, the fallback in
// DescribeAccess.
constexpr CWord<EParameterHandling> Handlings[] = {
    {ParameterHandlingRead,  L"ParameterHandlingRead" },
    {ParameterHandlingWrite, L"ParameterHandlingWrite"},
    {ParameterHandlingBoth,  L"ParameterHandlingBoth" },
};

// Maps the category of a bit to its status word: 2 gives "error", while a number outside 1 to 7
// gives the fallback "ok" in DescribeBits.
constexpr CWord<> BitCategories[] = {
    {1, L"warning"             },
    {2, L"error"               },
    {3, L"normal"              },
    {4, L"maintenance_required"},
    {5, L"out_of_specification"},
    {6, L"function_check"      },
    {7, L"failure"             },
};

const CPrimitiveParameter* AsPrimitive(const CParameterBase& parameter)
{
    // Null means that the parameter is not primitive; callers use this as their test.
    return dynamic_cast<const CPrimitiveParameter*>(&parameter);
}

_bstr_t GetShownValue(const CPrimitiveParameter& parameter)
{
    // The blanks with which the device fills its texts would leave no room in a field.
    if (parameter.GetValueType() != EDate)
        return CStringUtilities::TrimRight(parameter.GetEngineeringValue());
    const CValueWrapper& date = *parameter.GetValueWrapper();
    // Dates are put in a fixed order with leading zeros, independent of the display format: year
    // 2024, month 3, day 7 gives 2024-03-07.
    return FormatText(L"%04d-%02d-%02d", {date.GetYear(), date.GetMonth(), date.GetDayOfMonth()});
}

void DescribeNumber(const CUIElement& element, const CNumericParameter& number, bool withValidator)
{
    // The limits are fetched once, so the attributes and the validator get the same texts.
    const _bstr_t minimum = number.GetMinimumText();
    const _bstr_t maximum = number.GetMaximumText();
    element.Set(L"min", minimum);
    element.Set(L"max", maximum);

    // The edit format has precedence; the display format stands in when there is none.
    const _bstr_t format =
        number.GetEditFormat().length() ? number.GetEditFormat() : number.GetDisplayFormat();
    if (format.length()) element.Set(L"editFormat", format);
    if (!withValidator) return;

    // A scaled integer is typed with decimals.
    const bool isDouble =
        IsRealType(number.GetValueType()) || CStringUtilities::Contains(number.GetDisplayFormat(), L"f");
    // An integer type with the display format "%.2f" contains an f and is validated as a double;
    // with "%d" it stays an integer.
    AddValidator(element.GetNode(), isDouble, minimum, maximum);
}

void DescribeEnumeration(const CUIElement& element, const CEnumParameter& enumeration)
{
    AddChoices(element, enumeration);
    // The choices are added without a mark on the current one, which this index gives.
    element.SetNumber(L"selectedIndex", enumeration.GetCurrentIndex());
}

void DescribeIndex(const CUIElement& element, const CPrimitiveParameter& parameter)
{
    const CValueWrapper& value = *parameter.GetValueWrapper();
    const auto* const index = dynamic_cast<const CIndexParameter*>(&parameter);
    // The labels live in another parameter, the array that the index refers to, and are looked up
    // in the store that the value belongs to.
    const CParameterBase* const target =
        index ? value.GetStore().GetParameter(index->GetIndexArrayId()) : nullptr;
    // A null target fails the cast as well, so without an index array there are no choices and
    // only selectedIndex is written.
    if (const auto* const array = dynamic_cast<const CHARTIndexArray*>(target))
        for (const ArrayElement& choice : array->GetArrayElements())
            AddChoice(element.GetNode(), GetTextOfKey(choice.labelKey),
                      CConversions::ulong_to_bstr(choice.index));
    element.SetNumber(L"selectedIndex", value.GetUInt32());
}

void DescribeBits(const CUIElement& element, const CBitEnumParameter& bits)
{
    for (const CPossibleEnumValue& bit : bits.GetPossibleValues())
        AddBitEnumerator(element.GetNode(), GetTextOfKey(bit.descriptionKey), bit.value,
                         GetTextOfKey(bit.helpKey), FindWord(BitCategories, bit.category, L"ok"));
}

// With all open edits set aside, and the limits that follow them: then it is no fault of the user's.
bool IsInvalidInDevice(IVirtualMemory& store, const CPrimitiveParameter& parameter)
{
    // With an open edit on this parameter the invalid value is the user's own, so the device is
    // not asked.
    if (!parameter.GetValueWrapper()->IsUnchanged()) return false;

    const CLocation here("IsInvalidInDevice");
    // The ids are collected before the image changes: once the main image has been copied over,
    // the edits could no longer be told from it.
    const std::vector<ParameterID> edited = store.GetModifiedParameterIds();
    // This must be a copy, not a reference, since the image it comes from is overwritten below and
    // restored from it.
    const CBinaryBuffer edits = *store.GetImage(CurrentImage);
    // Swaps in a set of values and recomputes the limits of the edited parameters. The limits have
    // to follow the values, or the check would measure old values against new limits.
    const auto put = [&](const CBinaryBuffer& values)
    {
        *store.GetImage(CurrentImage) = values;
        // Each update is guarded on its own, so that a failure at one parameter does not keep the
        // others from being updated.
        for (const ParameterID id : edited)
            Guard(here, [&] { store.GetPrimitiveParameter(id)->UpdateLimits(); });
    };
    const auto isInvalid = [&]
    {
        _bstr_t reason;
        return !parameter.CheckValidity(reason);
    };
    // From here until put(edits) the store holds the committed values instead of the user's edits,
    // so nobody else may use it in between.
    put(*store.GetImage(MainImage));
    // The check is guarded because an exception passing through here would skip the restore and
    // lose the edits. A failed check counts as not invalid.
    const bool result = GuardResult(here, false, isInvalid);
    put(edits);
    return result;
}
}  // namespace

_bstr_t CParameterDescriptionBuilder::GetParameterDescription(ParameterID id, bool enabled) const
{
    const CParameterBase* const parameter = FindParameter(id);
    // An unknown id and an absent store look the same here: both give the empty description.
    if (!parameter) return EmptyControlData;

    const auto describe = [&]
    {
        const CUIElement element = CUIElement::CreateDocument(ControlData);
        Describe(element, *parameter, enabled);
        return element.GetXml();
    };
    return GuardResult<_bstr_t>("CParameterDescriptionBuilder::GetParameterDescription", EmptyControlData,
                                describe);
}

void CParameterDescriptionBuilder::AppendParameterDescription(const CUIElement& parent, ParameterID id,
                                                              bool enabled) const
{
    // The element is appended before the lookup, so an unknown id still yields an empty
    // ControlData and the results stay in step with the ids asked for.
    const CUIElement element = parent.Append(ControlData);
    const CParameterBase* const parameter = FindParameter(id);
    if (!parameter) return;

    const auto describe = [&] { Describe(element, *parameter, enabled); };
    if (SUCCEEDED(Guard("CParameterDescriptionBuilder::AppendParameterDescription", describe))) return;
    CXMLUtilities::RemoveXMLElement(element.GetNode());  // half a description would pass for a whole one
    // The empty replacement lands at the end of the parent, the same place that the removed
    // element had.
    parent.Append(ControlData);
}

_bstr_t CParameterDescriptionBuilder::DescribeValue(ParameterID id, DescriptionKind& kind) const
{
    const CParameterBase* const parameter = FindParameter(id);
    // The kind is set for an unknown id too, so the caller never reads an unset value.
    kind = parameter ? GetKind(*parameter) : DescriptionOther;
    return GetParameterDescription(id, true);
}

void CParameterDescriptionBuilder::DescribeParameterByKind(IXMLDOMNode* element,
                                                           const CParameterBase& parameter,
                                                           bool withValidators) const
{
    // Only what DescribeByKind writes is added: neither the common defaults nor the state, which
    // Describe alone supplies.
    DescribeByKind(CUIElement(element), parameter, withValidators);
}

ParameterState CParameterDescriptionBuilder::GetParameterState(const CParameterBase& parameter) const
{
    ParameterState state;
    if (!m_store) return state;
    // Age counts only online and for dynamic parameters. The test stands before the primitive
    // check, so it applies to parameters of other classes as well.
    if (m_store->IsOnline() && parameter.IsDynamic() && IsTooOld(parameter)) state.available = false;

    const CPrimitiveParameter* const primitive = AsPrimitive(parameter);
    if (!primitive || !primitive->IsVisible()) return state;

    if (m_store->IsOnline() && !primitive->IsValueValid()) state.available = false;
    // This has to follow the tests for age and validity, because it overrules both.
    if (primitive->GetHandling() == ParameterHandlingWrite) state.available = true;  // it is never read
    state.semanticError = !primitive->CheckValidity(state.errorText);

    // Its limits may have moved since, but no apply writes it.
    if (!state.semanticError && primitive->HoldsRefusedValue())
    {
        state.semanticError = true;
        state.errorText = GetTextOfKey(L"EDMERROR_VALUE_WAS_REFUSED");
    }
    state.modified = !primitive->GetValueWrapper()->IsUnchanged();
    return state;
}

const CParameterBase* CParameterDescriptionBuilder::FindParameter(ParameterID id) const
{
    return m_store ? m_store->GetParameterUnchecked(id) : nullptr;
}

DescriptionKind CParameterDescriptionBuilder::GetKind(const CParameterBase& parameter) const
{
    const CPrimitiveParameter* const primitive = AsPrimitive(parameter);
    // The comparison rests on the order of the parameter kinds: those up to and including
    // EReferenceStruct count as not primitive, later ones as other.
    if (!primitive)
        return parameter.GetParameterKind() <= EReferenceStruct ? DescriptionNotPrimitive : DescriptionOther;

    const EValueType type = primitive->GetValueType();
    if (IsEditableNumberType(type)) return DescriptionNumeric;
    if (IsStringType(type)) return DescriptionString;
    // Index parameters count as enumerations, because the user picks from a list in both cases.
    if (IsEnumType(type) || IsIndexType(type)) return DescriptionEnumeration;
    if (IsBitEnumType(type)) return DescriptionBitEnumeration;
    if (IsDateType(type) || type == ETime) return DescriptionTime;
    return GetDescriptionKind(*primitive);
}

bool CParameterDescriptionBuilder::IsTooOld(const CParameterBase& parameter) const
{
    // The division drops the remainder: with a limit of 5, an age of 5999 ms gives 5 and still
    // passes, while 6000 ms gives 6 and is too old.
    const ULONGLONG seconds = (CParameterBase::GetCurrentTime() - parameter.GetTimeStamp()) / 1000;
    return m_ageLimit != NoAgeLimit && seconds > m_ageLimit;
}

void CParameterDescriptionBuilder::Describe(const CUIElement& element, const CParameterBase& parameter,
                                            bool enabled) const
{
    // The defaults come first, so that the later steps need to write only what differs.
    for (const auto& [name, value] : CommonAttributes) element.Set(name, value);
    DescribeByKind(element, parameter, false);

    const CPrimitiveParameter* const primitive = AsPrimitive(parameter);
    // Found parameters imply a store, so m_store needs no test here. A true isUnread also implies
    // a primitive, which the next line relies on.
    const bool isUnread = m_store->IsOnline() && primitive && primitive->IsUnread();
    // The user goes on where he has begun: half a number may stand there.
    const bool isLocked = isUnread && primitive->GetValueWrapper()->IsUnchanged();
    // This can only disable: passing enabled as true does not lift the lock that DescribeAccess
    // sets for read-only parameters.
    if (!enabled || isLocked) element.SetFlag(L"enabled", false);

    const ParameterState state = GetParameterState(parameter);
    if (!state.available) element.SetFlag(L"available", false);
    // This replaces the text that DescribeAccess may have written from CheckSemantics.
    if (state.semanticError) element.Set(L"semanticError", state.errorText);
    // GetParameterState finds errors only in primitives, so the pointer can be used here. The
    // costly swap of images runs for invalid values alone.
    if (state.semanticError && IsInvalidInDevice(*m_store, *primitive))
        element.SetFlag(L"invalidInDevice", true);
    // This must stay after DescribeByKind, which has already written the value that is blanked
    // here.
    if (isLocked || (primitive && primitive->GetHandling() == ParameterHandlingWrite))
        element.Set(L"value", L"");  // what may stand there is a former number, or that of a new project
}

void CParameterDescriptionBuilder::DescribeByKind(const CUIElement& element, const CParameterBase& parameter,
                                                  bool withValidators) const
{
    // Primitive parameters get all three parts, images only a tag and a path; for other classes
    // nothing is added.
    if (const CPrimitiveParameter* const primitive = AsPrimitive(parameter))
    {
        DescribeIdentity(element, *primitive);
        DescribeAccess(element, *primitive);
        DescribeValueType(element, *primitive, withValidators);
    }
    else if (const auto* const image = dynamic_cast<const CImageParameter*>(&parameter))
    {
        element.SetNumber(L"tag", image->GetId());
        element.Set(L"imagePath", CDirectoryHelper::MakeAbsolutePath(GetTextOfKey(image->GetImagePath())));
    }
}

void CParameterDescriptionBuilder::DescribeIdentity(const CUIElement& element,
                                                    const CPrimitiveParameter& parameter) const
{
    element.SetNumber(L"tag", parameter.GetId());
    // The id is written twice, under both names.
    element.SetNumber(L"parameterID", parameter.GetId());
    element.Set(L"name", parameter.GetName());
    element.Set(L"label", m_useNameAsLabel ? parameter.GetName() : parameter.GetLabelText());
    element.Set(L"value", GetShownValue(parameter));
    element.Set(L"unit", parameter.GetUnitText());
    if (const _bstr_t help = parameter.GetHelp(); help.length()) element.Set(L"tooltip", GetTextOfKey(help));

    // The octets name an open edit, so that a view can say which one it means.
    const CValueWrapper::Snapshot value = parameter.GetValueWrapper()->TakeSnapshot();
    // Both sides come from one snapshot, so the flag and the octets below describe the same
    // moment.
    const bool isModified = value.current != value.committed;
    element.SetFlag(L"modified", isModified);
    if (isModified) element.Set(L"edit", ToHexString(value.current));
}

void CParameterDescriptionBuilder::DescribeAccess(const CUIElement& element,
                                                  const CPrimitiveParameter& parameter) const
{
    // The store is tested because DescribeParameterByKind can get here without one.
    if (parameter.IsRefreshing() && m_store && m_store->IsOnline()) element.SetFlag(L"refreshing", true);
    // A failed check without a text leaves no attribute.
    if (_bstr_t error; !parameter.CheckSemantics(error) && error.length())
        element.Set(L"semanticError", error);

    element.Set(L"handling", FindWord(Handlings, parameter.GetHandling(), L"ParameterHandlingNone"));
    if (parameter.GetHandling() == ParameterHandlingRead) element.SetFlag(L"enabled", false);
    element.SetFlag(L"visible", parameter.IsVisible());
}

void CParameterDescriptionBuilder::DescribeValueType(const CUIElement& element,
                                                     const CPrimitiveParameter& parameter,
                                                     bool withValidators) const
{
    const EValueType type = parameter.GetValueType();
    element.Set(L"valueType", ValueTypeToString(type));

    // The tests by value type decide which class the reference casts expect; a mismatch throws
    // std::bad_cast, which the guards of the entry points turn into an empty description. Index
    // types are passed on as plain primitives, since DescribeIndex makes its own cast and copes
    // with its failure. Dates and times need nothing beyond valueType, and the types left over get
    // custom attributes.
    if (IsEditableNumberType(type))
        DescribeNumber(element, dynamic_cast<const CNumericParameter&>(parameter), withValidators);
    else if (IsEnumType(type))
        DescribeEnumeration(element, dynamic_cast<const CEnumParameter&>(parameter));
    else if (IsBitEnumType(type))
        DescribeBits(element, dynamic_cast<const CBitEnumParameter&>(parameter));
    else if (IsIndexType(type))
        DescribeIndex(element, parameter);
    else if (IsStringType(type))
        element.SetNumber(L"stringLength", dynamic_cast<const CStringParameter&>(parameter).GetFieldLength());
    else if (!IsDateType(type) && type != ETime)
        AddCustomAttributes(element.GetNode(), parameter);
}
