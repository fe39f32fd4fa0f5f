/*
 * Checks what the description of a Fieldbus parameter contains beyond the general attributes: the
 * kind of control, the length of a text and the elements of an array. A factory creates the
 * parameter in a small store, the builder writes into an otherwise empty element, and the tests
 * query that element.
 */
#include "DeviceModel/ui/FFParameterDescriptionBuilder.h"

#include <gtest/gtest.h>

#include "DeviceModel/parameters/FFValueArray.h"
#include "DeviceModel/parameters/ParameterFactory.h"
#include "DeviceModel/parameters/VirtualMemory.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLUtilities.h"
#include "tests/support/Text.h"

namespace
{
// Lifts members of the base class to public access without overriding any, so the tests run the
// real code.
class CTestBuilder : public CFFParameterDescriptionBuilder
{
public:
    using CFFParameterDescriptionBuilder::AddCustomAttributes;
    using CFFParameterDescriptionBuilder::CFFParameterDescriptionBuilder;
    using CFFParameterDescriptionBuilder::GetDescriptionKind;
};

class FFParameterDescriptionBuilder : public testing::Test
{
protected:
    IXMLDOMNodePtr Describe(const CPrimitiveParameter& parameter)
    {
        const IXMLDOMDocument2Ptr document = LoadXml(L"<ControlData/>");
        IXMLDOMElementPtr element;
        document->get_documentElement(&element);
        m_builder.AddCustomAttributes(element, parameter);
        return element;
    }

    static std::string GetValue(IXMLDOMNode* node, const wchar_t* selection)
    {
        return Text(CXMLUtilities::GetNodeValue(node, selection, true));
    }

    // The factory and the builder are given this address, so the store has to be declared ahead of
    // them: members are destroyed in reverse order.
    CVirtualMemory m_store{nullptr, nullptr, L"Test", false};
    CParameterFactory m_factory{&m_store, nullptr};
    CTestBuilder m_builder{&m_store};
};
}  // namespace

TEST_F(FFParameterDescriptionBuilder, TellsHowFieldbusTypesAreShown)
{
    struct Case
    {
        EValueType type;
        DescriptionKind kind;
    };
    const Case cases[] = {
        {EFFVisible,     DescriptionString},
        {EFFTimeValue,   DescriptionTime  },
        {EFFDateAndTime, DescriptionTime  },
        {EFFDuration,    DescriptionTime  },
        {EBoolean,       DescriptionOther },
    };
    for (const Case& c : cases)
    {
        // The store's count serves as the id, which gives each round a fresh one as the store
        // grows.
        const CPrimitiveParameter& parameter =
            *m_factory.CreateParameter(m_store.GetCount(), {.type = c.type});
        EXPECT_EQ(m_builder.GetDescriptionKind(parameter), c.kind) << c.type;
    }
}

TEST_F(FFParameterDescriptionBuilder, GivesTheLengthOfAText)
{
    EXPECT_EQ(GetValue(Describe(*m_factory.CreateParameter(1, {.type = EFFVisible, .length = 32})),
                       L"./@stringLength"),
              "32");
}

TEST_F(FFParameterDescriptionBuilder, ListsTheElementsOfAnArray)
{
    m_factory.CreateParameter(2, {.type = EUInt16});
    // The array states no type for its elements. It comes from the parameter with the next id, 2,
    // which has to exist before the array is described.
    CPrimitiveParameter& array = *m_factory.CreateParameter(1, {.type = EFFValueArray, .length = 2});
    // Two elements of two octets each, written in this order: 00 0A becomes 000A, and 01 F4
    // becomes 01F4.
    array.SetRawValue(std::vector<BYTE>{0x00, 0x0A, 0x01, 0xF4});

    const IXMLDOMNodePtr element = Describe(array);
    EXPECT_EQ(m_builder.GetDescriptionKind(array), DescriptionValueArray);
    EXPECT_EQ(GetValue(element, L"./FFValueArray/@elementType"), "EPrimitive");
    EXPECT_EQ(GetValue(element, L"./FFValueArray/@valueType"), "EUInt16");
    EXPECT_EQ(GetValue(element, L"./FFValueArray/ArrayElement[0]/@value"), "000A");
    EXPECT_EQ(GetValue(element, L"./FFValueArray/ArrayElement[1]/@value"), "01F4");
    EXPECT_EQ(GetValue(element, L"./FFValueArray/ArrayElement[1]/@index"), "1");
    EXPECT_EQ(GetValue(element, L"./FFValueArray/ArrayElement[1]/@description"), "");
}
