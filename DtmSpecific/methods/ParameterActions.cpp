/*
 * Keeps dependent parameters of the data set in step after a read or a write. The actions that
 * derive values lock the data set, write and commit the results, and notify the user interfaces
 * last, so that these find the values complete. The tag actions only ask for a new layout.
 */
#include "DtmSpecific/methods/ParameterActions.h"

#include "DeviceModel/commands/CommandData.h"
#include "DeviceModel/parameters/EnumParameter.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/TextFormatter.h"
#include "framework/foundation/UINotificationId.h"

using namespace Ids;

namespace
{
// The bits for which a bit enumeration has a text.
DWORD GetKnownBits(const CPrimitiveParameter& parameter)
{
    // Texts for 0x01 and 0x04 give 0x05. The parameter must be a CChoiceParameter; the cast to a
    // reference throws otherwise.
    DWORD bits = 0;
    for (const CPossibleEnumValue& bit : dynamic_cast<const CChoiceParameter&>(parameter).GetPossibleValues())
        bits |= bit.value;
    return bits;
}
}  // namespace

// Shared unchanged by the six tag classes, which differ only in their type.
void CBlockTagAction::Perform()
{
    GetDataSet().NotifyByText(UINotifyReloadLayout, L"");
}

// The announced ids are a list of their own, because their order can differ from the writing order
// and the written parameter can be among them.
void CModeTargetAction::Follow(ParameterID written, std::initializer_list<ParameterID> others,
                               std::initializer_list<ParameterID> announced)
{
    CVirtualMemory& dataSet = GetDataSet();
    const CAutoLock lock(*dataSet.GetLock());
    const CPrimitiveParameter& source = *dataSet.GetPrimitiveParameter(written);
    const BYTE mode = source.GetRawValue().front();  // what was sent, not an edit that has followed
    for (const ParameterID id : others)
    {
        const CPrimitiveParameter& other = *dataSet.GetPrimitiveParameter(id);
        // The bit order is reversed only between a bit enumeration and another type: 0x08 becomes
        // 0x10, and the way back restores it. Between two of the same kind the byte is copied.
        const bool isMirrored = IsBitEnumType(other.GetValueType()) != IsBitEnumType(source.GetValueType());
        other.GetValueWrapper()->SetUInt8(isMirrored ? ReverseBitsOfOctet(mode) : mode);
        other.GetValueWrapper()->CommitValue();  // no edit of the user's
    }
    // A second loop, so that the first notification already finds all forms changed.
    for (const ParameterID id : announced) dataSet.Notify(UINotifyValueChanged, id);
}

void CAOTB__METHOD__post_write_MODE_Target::Perform()
{
    Follow(AOTB::MODE_BLK_TARGET, {AOTB::MODE_BLK_TARGET2, AOTB::MODE_BITS_TARGET},
           {AOTB::MODE_BLK_TARGET2, AOTB::MODE_BITS_TARGET});
}

void CAOTB__METHOD__post_write_MODE_Target_2::Perform()
{
    Follow(AOTB::MODE_BLK_TARGET2, {AOTB::MODE_BLK_TARGET, AOTB::MODE_BITS_TARGET},
           {AOTB::MODE_BLK_TARGET, AOTB::MODE_BITS_TARGET});
}

void CAOTB__METHOD__post_write_MODE_Target_3::Perform()
{
    Follow(AOTB::MODE_BITS_TARGET, {AOTB::MODE_BLK_TARGET, AOTB::MODE_BLK_TARGET2},
           {AOTB::MODE_BLK_TARGET2, AOTB::MODE_BLK_TARGET});
}

void CDiagBlock__METHOD__post_write_MODE_Target::Perform()
{
    Follow(DIAG::MODE_BLK_TARGET, {DIAG::MODE_BITS_TARGET}, {DIAG::MODE_BITS_TARGET, DIAG::MODE_BLK_TARGET});
}

void CDiagBlock__METHOD__post_write_MODE_Target_2::Perform()
{
    Follow(DIAG::MODE_BITS_TARGET, {DIAG::MODE_BLK_TARGET}, {DIAG::MODE_BLK_TARGET});
}

void CDiagBlock__METHOD__post_read_measurement_status::Perform()
{
    CVirtualMemory& dataSet = GetDataSet();
    const CAutoLock lock(*dataSet.GetLock());
    // Taken once, so that the three categories carry the same time.
    const ULONGLONG now = CParameterBase::GetCurrentTime();
    const DWORD status =
        dataSet.GetPrimitiveParameter(DIAG::MEASUREMENT_STATUS)->GetValueWrapper()->GetUInt32();

    for (const ParameterID id :
         {Device::STATUS_FUNCTION_CHECK, Device::STATUS_OUT_OF_SPEC, Device::STATUS_FAILURES})
    {
        CPrimitiveParameter& category = *dataSet.GetPrimitiveParameter(id);
        // A status of 0x05 and known bits of 0x06 leave 0x04. A bit for which no category has a
        // text appears in none of them.
        category.GetValueWrapper()->SetUInt32(status & GetKnownBits(category));
        category.GetValueWrapper()->CommitValue();
        category.SetTimeStamp(now);
        category.SetValueValid(true);
    }
    for (const ParameterID id :
         {Device::STATUS_FAILURES, Device::STATUS_FUNCTION_CHECK, Device::STATUS_OUT_OF_SPEC})
        dataSet.NotifyValueChanged(id);
}

void CResourceBlock_readSoftwareRevision::Perform()
{
    // A failed reading leaves the old text in place. It also comes before the lock, which this
    // method therefore does not hold while it reads.
    if (ReadValue(RB::SOFTWARE_REV) != BuiltInResult::Success) return;

    const DWORD revision = GetUnsigned(RB::SOFTWARE_REV);
    // The high word is the first number, the two bytes of the low word are the others: 0x00020105
    // gives "2.1.5".
    const _bstr_t text = FormatText(L"%u.%u.%u", {HIWORD(revision), HIBYTE(revision), LOBYTE(revision)});

    CVirtualMemory& dataSet = GetDataSet();
    const CAutoLock lock(*dataSet.GetLock());
    CPrimitiveParameter& item = *dataSet.GetPrimitiveParameter(RB::SOFTWARE_REV_STRING);
    CValueWrapper& value = *item.GetValueWrapper();
    // Cut to the size of the item, so a longer text loses its end.
    value.SetFromString(ToBstr(ToView(text).substr(0, value.GetSize())));
    value.CommitValue();
    item.SetValueValid(true);
    dataSet.Notify(UINotifyValueChanged, RB::SOFTWARE_REV_STRING);
}
