/*
 * Exercises an array parameter whose bytes are spread over separate element parameters. The
 * fixture builds array 10 with two 16-bit elements, which are the parameters 12 and 13. Data goes
 * in as device bytes, as edited text or one element at a time, and is read back from the array as
 * a single hex string. The last test needs no store and parses a request given as XML.
 */
#include "DeviceModel/parameters/FFValueArray.h"

#include "DeviceModel/parameters/WriteSingleArrayElementDTMHelper.h"
#include "tests/DeviceModel/parameters/StoreTest.h"

using testing::ElementsAre;

class FFValueArray : public CStoreTest
{
protected:
    FFValueArray()
    {
        // Parameter 11 serves as the template of the elements and has to exist before the array is
        // created.
        Create(11, {.type = EUInt16});
        m_array = &dynamic_cast<CFFValueArray&>(Create(10, {.type = EFFValueArray, .length = 2}));
        Create(12, {.type = EUInt16});
        Create(13, {.type = EUInt16});
    }

    CFFValueArray* m_array;
};

TEST_F(FFValueArray, HandsValuesOnToItsElements)
{
    m_store.GetPrimitiveParameter(13)->SetValueValid(false);
    // The array takes the high byte of an element first: 00 0A becomes 10 and 01 F4 becomes 500.
    m_store.WriteValue(10, std::vector<BYTE>{0x00, 0x0A, 0x01, 0xF4});
    EXPECT_EQ(Text(m_array->GetEngineeringValue()), "000A01F4");
    EXPECT_EQ(Text(m_store.GetParameter(12)->GetEngineeringValue()), "10");
    EXPECT_EQ(Text(m_store.GetParameter(13)->GetEngineeringValue()), "500");
    EXPECT_TRUE(m_store.GetPrimitiveParameter(13)->IsValueValid());
    EXPECT_THAT(m_sink.Take(), ElementsAre("UI 100 12", "UI 100 13", "UI 100 10"));
    // Two elements of two bytes need four bytes, so three are refused.
    EXPECT_THROW(m_store.WriteValue(10, std::vector<BYTE>(3)), std::runtime_error);

    m_store.BeginWorkingCopy();
    // The edit of 11 lies over a committed 10. The device then sends 10 once more, which is no
    // change and must not wipe out the edit.
    m_store.GetPrimitiveParameter(12)->GetValueWrapper()->SetUInt16(11);
    m_array->SetValueValid(false);
    m_store.WriteValue(10, std::vector<BYTE>{0x00, 0x0A, 0x01, 0xF4});
    EXPECT_THAT(m_store.GetModifiedParameterIds(), ElementsAre(12)) << "the device has not changed it";
    EXPECT_TRUE(m_array->IsValueValid());
}

TEST_F(FFValueArray, LeavesOtherParametersAlone)
{
    CFFValueArray& array =
        *m_factory.CreateFFValueArray(14, L"states", 13, 1);  // the template stands before it
    // This parameter has the template's type and directly follows the array, yet it is not one of
    // its elements.
    Create(15, {.type = EUInt16, .defaultValue = 7});
    array.SetRawValue(std::vector<BYTE>{1, 2});
    EXPECT_EQ(Text(m_store.GetParameter(15)->GetEngineeringValue()), "7");
    EXPECT_THROW(m_factory.CreateFFValueArray(20, L"", 99, 1), std::runtime_error) << "no template";
}

TEST_F(FFValueArray, TakesEditsOfItsElements)
{
    struct Case
    {
        const wchar_t* typed;
        bool accepted;
        const char* shown;
    };
    // The text holds a count and then index:hex pairs, with a semicolon after each part. The rows
    // build on one another: the first sets element 1 alone, and the refused ones leave the result
    // of the second. In the fifth row even the valid pair 0:0003 is not applied, because index 2
    // is past the end.
    const Case cases[] = {
        {L"1;1:01f4;",        true,  "000001F4"},
        {L"2;0:0001;1:0002;", true,  "00010002"},
        {L"1;1:1F4;",         false, "00010002"},
        {L"2;0:0003;",        false, "00010002"},
        {L"2;0:0003;2:0001;", false, "00010002"},
        {L"1",                false, "00010002"},
        {L"1;1;",             false, "00010002"},
    };
    for (const Case& c : cases)
    {
        SCOPED_TRACE(Text(c.typed));
        // The old text shows that an accepted edit clears the message.
        _bstr_t errorText = L"of an earlier edit";
        EXPECT_EQ(m_array->SetFromEngineeringValue(c.typed, errorText), c.accepted);
        EXPECT_EQ(Text(errorText), c.accepted ? "" : "Invalid value string!");
        EXPECT_EQ(Text(m_array->GetEngineeringValue()), c.shown);
    }
    _bstr_t errorText;
    // A count that is not a number throws instead of returning false.
    EXPECT_THROW(m_array->SetFromEngineeringValue(L"x;", errorText), std::runtime_error);
}

TEST_F(FFValueArray, GivesSingleElements)
{
    m_array->SetElement(1, std::vector<BYTE>{0x01, 0xF4}, L"second");
    EXPECT_EQ(Text(m_array->GetElementAt(1)), "01F4");
    EXPECT_EQ(Text(m_array->GetElementDescription(1)), "second");
    EXPECT_THAT(m_array->GetElementData(1), ElementsAre(0x01, 0xF4));
    EXPECT_THROW(m_array->GetElementAt(2), std::out_of_range);
    EXPECT_THROW(m_array->SetElement(2, std::vector<BYTE>(2), L""), std::out_of_range);
    // The index is valid here, but one byte does not fill a 16-bit element.
    EXPECT_THROW(m_array->SetElement(0, std::vector<BYTE>(1), L""), std::runtime_error);
}

TEST(WriteSingleArrayElement, ReadsTheRequest)
{
    const CWriteSingleArrayElementDTMHelper request(
        L"<WriteSingleArrayElement arrayID='4096' elementIndex='1'/>");
    EXPECT_EQ(request.GetArrayId(), 4096u);
    EXPECT_EQ(request.GetElementIndex(), 1);
    // A foreign root element is no error and yields the id 0, while a malformed number throws.
    EXPECT_EQ(CWriteSingleArrayElementDTMHelper(L"<Other/>").GetArrayId(), 0u);
    EXPECT_ANY_THROW(
        CWriteSingleArrayElementDTMHelper(L"<WriteSingleArrayElement arrayID='x' elementIndex='1'/>"));
}
