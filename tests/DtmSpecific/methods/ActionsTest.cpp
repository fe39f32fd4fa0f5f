/*
 * Checks what follows by itself when single parameters of a simulated positioner are read or
 * written: values derived from the one transferred, notifications to the user interface and
 * requests for a new layout. A typical test sets a value in the device or in the image, calls Read
 * or Write of the fixture, and compares the notifications that come back and the values that the
 * image then holds. Device, image and notification log are shared by all steps of a test, so the
 * log is emptied ahead of each transfer. Two tests stand apart and look at how the methods are
 * registered.
 */
#include <gmock/gmock.h>

#include "DeviceModel/parameters/PrimitiveParameter.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "DtmSpecific/methods/MethodInitializer.h"
#include "tests/support/PositionerModel.h"
#include "tests/support/ProcessLog.h"

namespace
{
using namespace Ids;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class Actions : public testing::Test, public CPositionerModel
{
protected:
    // Runs after each test of this fixture: the actions do their work without showing the user a
    // page.
    ~Actions() override { EXPECT_THAT(user.GetPages(), IsEmpty()); }

    // The result of the lookup is dereferenced unchecked, so the id must be that of a primitive
    // parameter in the image.
    CPrimitiveParameter& Get(ParameterID id) const { return *online.GetPrimitiveParameter(id); }
    CValueWrapper& ValueOf(ParameterID id) const { return *Get(id).GetValueWrapper(); }

    // Both give the texts of the notifications with this code that the transfer has caused.
    std::vector<std::string> Read(ParameterID id, long code = UINotifyValueChanged)
    {
        // Drops what earlier steps have caused; otherwise their notifications would be counted as
        // results of this read.
        userInterfaces.Take();
        communication.ReadParameter(id);
        return Heard(code);
    }
    std::vector<std::string> Write(ParameterID id, long code = UINotifyValueChanged)
    {
        userInterfaces.Take();
        communication.WriteParameter(id, false);
        return Heard(code);
    }

    // Takes the whole log and keeps the lines with this code, so notifications with other codes
    // are lost for a later call. Read and Write end with it; if the transfer throws, the log stays
    // full and can still be asked.
    std::vector<std::string> Heard(long code)
    {
        // The blank at the end keeps a code from matching a longer one that starts with the same
        // digits. What follows it is the text, which may be empty.
        const std::string lead = "Control " + std::to_string(code) + " ";
        std::vector<std::string> texts;
        for (const std::string& line : userInterfaces.Take())
            if (line.starts_with(lead)) texts.push_back(line.substr(lead.size()));
        return texts;
    }

    void SetCounts(const std::vector<double>& counts)
    {
        // Elements count from 1, and segments beyond the end of the list get 0, so an empty list
        // clears all 16.
        for (unsigned segment = 0; segment < 16; ++segment)
            positioner.SetNumber({1533, segment + 1}, segment < counts.size() ? counts[segment] : 0);
    }
    // Relies on the ids from RATIO1 to RATIO16 being consecutive.
    std::vector<float> GetRatios() const
    {
        std::vector<float> ratios;
        for (ParameterID id = DIAG::RATIO1; id <= DIAG::RATIO16; ++id)
            ratios.push_back(ValueOf(id).GetFloat());
        return ratios;
    }
};

// Notifications carry the parameter id as a decimal text, so expected ids are brought into the
// same form.
std::vector<std::string> AsTexts(const std::vector<ParameterID>& ids)
{
    std::vector<std::string> texts;
    for (const ParameterID id : ids) texts.push_back(std::to_string(id));
    return texts;
}

TEST_F(Actions, AndProceduresAreKnownByIdAndName)
{
    const std::pair<DWORD, const wchar_t*> methods[] = {
        {0x01004E20, L"AOTB__METHOD__autosetup_method"                   },
        {0x01004E22, L"AOTB__METHOD__angle_adjust_method"                },
        {0x01004E25, L"AOTB__METHOD__dmy_input_sig_method"               },
        {0x01004E26, L"AOTB__METHOD__dmy_drive_sig_method"               },
        {0x01004E27, L"AOTB__METHOD__manual_adjust_method"               },
        {0x02004E21, L"DiagBlock__METHOD__clear_stick_slip_count_method" },
        {0x02004E28, L"DiagBlock__METHOD__clear_travel_rate_count_method"},
        {0x02004E29, L"DiagBlock__METHOD__pre_edit_travel_histogram_menu"},
        {0x02004E36, L"DiagBlock__METHOD__clear_max_travel_speed_data"   },
        {0x02030E42, L"DiagBlock__post_read_acion_measurement_status"    },
        {0x02030E43, L"ResourceBlock_readSoftwareRevision"               },
        {0x02030E44, L"AOTB__post_write_MODE_Target"                     },
        {0x02030E45, L"AOTB__post_write_MODE_Target_2"                   },
        {0x02030E46, L"AOTB__post_write_MODE_Target_3"                   },
        {0x02030E47, L"DiagBlock__post_write_MODE_Target"                },
        {0x02030E48, L"DiagBlock__post_write_MODE_Target_2"              },
        {0x02030E49, L"AOTB__METHOD__post_write_BLOCK_TAG"               },
        {0x02030E4A, L"AO__METHOD__post_write_BLOCK_TAG"                 },
        {0x02030E4B, L"PID1__METHOD__post_write_BLOCK_TAG"               },
        {0x02030E4C, L"PID2__METHOD__post_write_BLOCK_TAG"               },
        {0x02030E4D, L"ResourceBlock__METHOD__post_write_BLOCK_TAG"      },
        {0x02030E4E, L"DiagBlock__METHOD__post_write_BLOCK_TAG"          },
    };
    for (const auto& [id, name] : methods)
    {
        SCOPED_TRACE(Text(name));
        const IMethod* const method = operations.GetMethod(id);
        // Stops here on a missing method, because two null pointers would pass the comparison
        // below as equal.
        ASSERT_TRUE(method);
        EXPECT_EQ(method, operations.GetMethodByName(name));
    }
    EXPECT_THAT(services.TakeErrors(), IsEmpty());
}

TEST_F(Actions, ThatCannotBeRegisteredLeaveALogEntry)
{
    // Empties the log, so that the text checked below stems from the Initialize call with no
    // store.
    CProcessLog::Get().Take();
    environment.SetMethodStore(nullptr);
    CMethodInitializer(environment).Initialize();
    EXPECT_THAT(CProcessLog::Get().Take(),
                AllOf(HasSubstr("CMethodInitializer::Initialize"), HasSubstr("No Method Store available")));
}

TEST_F(Actions, AskForANewLayoutWhenABlockTagWasWritten)
{
    for (const ParameterID tag :
         {RB::BLOCK_TAG, AOTB::BLOCK_TAG, AO::BLOCK_TAG, PID1::BLOCK_TAG, PID2::BLOCK_TAG, DIAG::BLOCK_TAG})
        EXPECT_THAT(Write(tag, UINotifyReloadLayout), ElementsAre("")) << std::hex << tag;

    parent.Inject("ServiceError FmsWrite");
    // The exception leaves Write before it takes the log, so the next line still sees all that the
    // refused write has caused.
    EXPECT_ANY_THROW(Write(AO::BLOCK_TAG));
    EXPECT_THAT(Heard(UINotifyReloadLayout), IsEmpty());
}

// The same mode exists in forms with opposite bit order: 0x10 in one is 0x08 in the other, 0x04 is
// 0x20 and 0x01 is 0x80. Whichever form is written, the device receives the first order, and the
// remaining forms are set to match and announced.
TEST_F(Actions, LetTheOtherFormsOfATargetModeFollowTheOneThatWasWritten)
{
    constexpr ParameterID Target = AOTB::MODE_BLK_TARGET;
    constexpr ParameterID Target2 = AOTB::MODE_BLK_TARGET2;
    constexpr ParameterID Bits = AOTB::MODE_BITS_TARGET;
    constexpr ParameterID DiagTarget = DIAG::MODE_BLK_TARGET;
    constexpr ParameterID DiagBits = DIAG::MODE_BITS_TARGET;
    const auto expect = [&](ParameterID id, BYTE value, const char* sent,
                            const std::map<ParameterID, BYTE>& others,
                            const std::vector<ParameterID>& announced)
    {
        SCOPED_TRACE(testing::Message() << std::hex << id << " = " << +value);
        ValueOf(id).SetUInt8(value);
        // The write sends the committed value and not a later edit, so without this step the new
        // value would not go out.
        ValueOf(id).CommitValue();
        EXPECT_EQ(Write(id), AsTexts(announced));
        EXPECT_THAT(positioner.TakeWrites(), ElementsAre(sent));
        for (const auto& [other, mode] : others) EXPECT_EQ(ValueOf(other).GetUInt8(), mode);
        // The forms that follow must count as device values and not as edits of the user that
        // still wait to be sent.
        EXPECT_FALSE(online.IsWorkingCopyModified());
    };
    // The relation of the diagnostics block's target announces it once more.
    // clang-format off
    expect(Target,     0x10, "1105.1 10", {{Target2, 0x10}, {Bits, 0x08}},   {Target2, Bits});
    expect(Target2,    0x04, "1105.1 04", {{Target, 0x04}, {Bits, 0x20}},    {Target, Bits});
    // The last case for this block leaves it at 0x80, on which the check of the low cutoff's
    // handling after the table depends.
    expect(Bits,       0x80, "1105.1 01", {{Target, 0x01}, {Target2, 0x01}}, {Target2, Target});
    expect(DiagTarget, 0x01, "1505.1 01", {{DiagBits, 0x80}},                {DiagBits, DiagTarget});
    expect(DiagBits,   0x08, "1505.1 10", {{DiagTarget, 0x10}},              {DiagTarget, DiagTarget});
    // clang-format on
    EXPECT_EQ(Get(AOTB::FINAL_VALUE_CUTOFF_LO).GetHandling(), ParameterHandlingBoth)
        << "out of service by its bits";
}

TEST_F(Actions, LetNoFormOfATargetModeFollowAnEditThatWasNotSent)
{
    ValueOf(AOTB::MODE_BLK_TARGET).SetUInt8(0x10);
    ValueOf(AOTB::MODE_BLK_TARGET).CommitValue();
    // This second edit stays uncommitted: the device gets 0x10, and the other form must take 0x10
    // too and not the pending 0x01.
    ValueOf(AOTB::MODE_BLK_TARGET).SetUInt8(0x01);
    Write(AOTB::MODE_BLK_TARGET);
    EXPECT_THAT(positioner.TakeWrites(), ElementsAre("1105.1 10"));
    EXPECT_EQ(ValueOf(AOTB::MODE_BLK_TARGET2).GetUInt8(), 0x10);
}

TEST_F(Actions, SortTheMeasurementStatusBySeverity)
{
    struct Case
    {
        DWORD status, failures, functionCheck, outOfSpecification;
    };
    // The first case sets all bits and so shows the full mask of each group; the masks do not
    // overlap. In the third, 0x8104 splits into 0x04, 0x100 and 0x8000. The bits of the last
    // belong to no group and leave all three at 0.
    const Case cases[] = {
        {0xFFFFFFFF, 0x8F, 0x703100, 0x8200},
        {0x00703100, 0,    0x703100, 0     },
        {0x00008104, 0x04, 0x100,    0x8000},
        {0x00080840, 0,    0,        0     },
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.status);
        const ParameterID ids[] = {Device::STATUS_FAILURES, Device::STATUS_FUNCTION_CHECK,
                                   Device::STATUS_OUT_OF_SPEC};
        for (const ParameterID id : ids)
        {
            // Starts from invalid values without a time, so that validity and time stamp can only
            // come from the action. One read of the first parameter has to fill all three.
            Get(id).SetValueValid(false);
            Get(id).SetTimeStamp(0);
        }
        positioner.SetNumber({1508}, c.status);
        Read(Device::STATUS_FAILURES);

        EXPECT_EQ(ValueOf(ids[0]).GetUInt32(), c.failures);
        EXPECT_EQ(ValueOf(ids[1]).GetUInt32(), c.functionCheck);
        EXPECT_EQ(ValueOf(ids[2]).GetUInt32(), c.outOfSpecification);
        for (const ParameterID id : ids)
        {
            EXPECT_TRUE(Get(id).IsValueValid());
            EXPECT_GT(Get(id).GetTimeStamp(), 0u);
        }
        EXPECT_FALSE(online.IsWorkingCopyModified());
    }
}

TEST_F(Actions, KeepTheSoftwareRevisionAsAText)
{
    // The upper 16 bits and the two lower bytes are the parts of the text: 0x00020105 gives 2, 1
    // and 5.
    const std::pair<DWORD, const char*> cases[] = {
        {0x00020105, "2.1.5"     },
        {0xFFFFFFFF, "65535.255."},
        {0,          "0.0.0"     },
    };
    for (const auto& [revision, text] : cases)
    {
        positioner.SetNumber({1042}, revision);
        Get(RB::SOFTWARE_REV_STRING).SetValueValid(false);
        // One read of ITK_VER brings the revision number along, and the text made from it is
        // announced last.
        EXPECT_EQ(Read(RB::ITK_VER), AsTexts({RB::ITK_VER, RB::SOFTWARE_REV, RB::SOFTWARE_REV_STRING}));
        EXPECT_EQ(Text(Get(RB::SOFTWARE_REV_STRING).GetEngineeringValue()), text);
        EXPECT_EQ(ValueOf(RB::SOFTWARE_REV).GetUInt32(), revision) << "it follows the text in the image";
        EXPECT_TRUE(Get(RB::SOFTWARE_REV_STRING).IsValueValid());
        EXPECT_FALSE(online.IsWorkingCopyModified());
    }
}

TEST_F(Actions, MakeNoTextOfARevisionThatWasNotRead)
{
    const _bstr_t before = Get(RB::SOFTWARE_REV_STRING).GetEngineeringValue();
    Get(RB::SOFTWARE_REV_STRING).SetValueValid(false);
    // The read of ITK_VER itself succeeds, so its notification still comes, but the old text must
    // stay and must not be marked valid.
    parent.Inject("ServiceError FmsRead 1042");

    EXPECT_EQ(Read(RB::ITK_VER), AsTexts({RB::ITK_VER}));
    EXPECT_EQ(Text(Get(RB::SOFTWARE_REV_STRING).GetEngineeringValue()), Text(before));
    EXPECT_FALSE(Get(RB::SOFTWARE_REV_STRING).IsValueValid());
}

TEST_F(Actions, ComputeTheTravelRatiosWhenTheSegmentsAreRead)
{
    SetCounts({1, 1, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 4});
    // The counts add up to 8, so 1 is 12.5 %, 2 is 25 % and 4 is 50 %.
    const std::vector<float> ratios = {12.5, 12.5, 25, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 50};
    Read(DIAG::FP1);
    EXPECT_EQ(GetRatios(), ratios);

    SetCounts({});
    // With the failed read the zeros in the device do not reach the image, and the ratios of the
    // last good read must remain.
    parent.Inject("ServiceError FmsRead 1533", 1);
    EXPECT_THAT(Read(DIAG::FP1), testing::SizeIs(16)) << "the segments, and nothing else";
    EXPECT_EQ(GetRatios(), ratios);

    Read(DIAG::FP1);
    // A sum of 0 gives ratios of 0 and no division by zero.
    EXPECT_EQ(GetRatios(), std::vector<float>(16, 0));
    EXPECT_FALSE(online.IsWorkingCopyModified());
}

TEST_F(Actions, AnnounceEachTravelRatioOnceItIsThere)
{
    // Asks for a value as soon as it hears of it.
    struct CEagerControl : INotificationFilter
    {
        bool Accept(ParameterID id, const _bstr_t&) override
        {
            // A ratio announced before it is valid is not recorded, and one announced twice is
            // recorded twice, so both mistakes change the list.
            const CPrimitiveParameter& parameter = *dataSet->GetPrimitiveParameter(id);
            if (id >= DIAG::RATIO1 && id <= DIAG::RATIO16 && parameter.IsValueValid())
                ratios.push_back(parameter.GetValueWrapper()->GetFloat());
            return true;
        }
        IVirtualMemory* dataSet = nullptr;
        std::vector<float> ratios;
    } control;
    control.dataSet = &online;
    online.SetNotificationFilter(&control);

    SetCounts(std::vector<double>(16, 7));
    // The second run computes the same ratios again. They must still be announced, because they
    // were made invalid before the read.
    for (const char* run : {"new ratios", "the same again"})
    {
        for (ParameterID id = DIAG::RATIO1; id <= DIAG::RATIO16; ++id) Get(id).SetValueValid(false);
        Read(DIAG::FP1);
        // Sixteen equal counts give 100 / 16 = 6.25 each. The exchange leaves an empty list for
        // the next run.
        EXPECT_EQ(std::exchange(control.ratios, {}), std::vector<float>(16, 6.25)) << run;
    }
    // The filter is a local object and dies before the image of the fixture, so it must be taken
    // out here.
    online.SetNotificationFilter(nullptr);
}
}  // namespace
