#include "DeviceModel/ui/UILayoutXMLBuilder.h"

#include "DeviceModel/ui/ParameterInputControl.h"
#include "tests/DeviceModel/ui/UITest.h"

using UILayoutXMLBuilder = CUITest;

TEST_F(UILayoutXMLBuilder, WritesAPageControlByControl)
{
    CUILayoutXMLBuilder layout(CreateDOMDocument());
    layout.AddGenericView(999999, DummyLayout, true, 12);
    layout.AddCaptionControl(1, L"<Zero & span>");
    layout.AddStaticTextControl(2, L"static_control", {});
    layout.SetOverwriteSize(120, 0);
    layout.SetOverwriteLabelLines(4);
    layout.AddTextControl(3, L"7", L"Tag", 32, true);
    layout.AddChoiceToLastControl(L"ignored", L"0");
    layout.AddBitEnumeratorToLastControl(L"ignored", 1, L"");
    layout.AddComboBoxControl(4, L"8", L"Mode", false);
    layout.AddChoiceToLastControl(L"Auto", L"8");
    layout.AddChoiceToLastControl(L"Manual", L"16");
    layout.BuildDatePickerControlXML(5, L"9", L"Date", false);
    layout.AddButtonControl(6, L"ok", L"OK", 0xFFFFFFFF);
    EXPECT_TRUE(layout.SetGroupType(1));

    EXPECT_EQ(Parsed(layout.GetXML()), Parsed(LR"(<UILayoutDescription><ApplicationArea>
        <GenericView layoutManager='DummyLayout' autoSizeLables='1' helpContextId='12' viewId='999999'>
          <FdtCaptionControl controlId='1' label='&lt;Zero &amp; span>'/>
          <FdtStaticTextControl controlId='2' label='' tag='static_control'>
            <OverwriteSize controlWidth='120'/><OverwriteLabelLines labelLines='4'/>
          </FdtStaticTextControl>
          <FdtTextControl controlId='3' label='Tag' tag='7' stringLength='32' showInstanceDatasetIcon='1'/>
          <FdtComboBoxControl controlId='4' label='Mode' tag='8' showInstanceDatasetIcon='0'>
            <ChoiceCollection><Choice caption='Auto' tag='8'/><Choice caption='Manual' tag='16'/></ChoiceCollection>
          </FdtComboBoxControl>
          <FdtDatePickerControl controlId='5' label='Date' tag='9' showInstanceDatasetIcon='0'/>
          <FdtButtonControl controlId='6' label='OK' tag='ok' actionId='4294967295' groupType='1'/>
        </GenericView></ApplicationArea></UILayoutDescription>)"));
}

TEST_F(UILayoutXMLBuilder, AddsToALayoutThatIsThere)
{
    const IXMLDOMDocument2Ptr page = LoadXml(L"<MethodPage><UILayoutDescription/></MethodPage>");
    CUILayoutXMLBuilder(page).AddGenericView(1);
    CUILayoutXMLBuilder(page).AddGenericView(2, static_cast<LayoutKind>(7));

    EXPECT_EQ(Parsed(GetXml(page)), Parsed(LR"(<MethodPage><UILayoutDescription><ApplicationArea>
        <GenericView layoutManager='SingleColumnLayout' viewId='1'/>
        <GenericView layoutManager='SingleColumnLayout' viewId='2'/>
        </ApplicationArea></UILayoutDescription></MethodPage>)"));
}

TEST_F(UILayoutXMLBuilder, NeedsADocumentAndAView)
{
    EXPECT_THROW(CUILayoutXMLBuilder(nullptr), _com_error);

    CUILayoutXMLBuilder layout(CreateDOMDocument());
    EXPECT_THROW(layout.AddCaptionControl(1, L"Title"), _com_error);
    layout.SetOverwriteSize(1, 1);
    layout.SetOverwriteLabelLines(2);
    layout.AddChoiceToLastControl(L"Auto", L"8");
    EXPECT_FALSE(layout.SetGroupType(1));
    EXPECT_EQ(Parsed(layout.GetXML()), Parsed(L"<UILayoutDescription/>"));
}

TEST_F(UILayoutXMLBuilder, GivesAMethodTheInputControlThatFits)
{
    CUILayoutXMLBuilder layout(CreateDOMDocument());
    layout.AddGenericView(1);
    AddParameterInputControl(Create(1, Travel), layout, 11, L"");
    AddParameterInputControl(Create(2, {.type = EFloat, .labelKey = L"travel"}), layout, 12, L"How far?");
    AddParameterInputControl(Create(3, {.name = L"DIRECTION", .type = EEnum8, .choices = Directions}), layout,
                             13, L"");
    AddParameterInputControl(Create(4, {.type = EBitEnum16, .choices = Directions}), layout, 14, L"Bits");
    AddParameterInputControl(Create(5, {.type = EAscii, .length = 8}), layout, 15, L"Text");
    AddParameterInputControl(Create(6, {.type = EPackedAscii, .length = 8}), layout, 16, L"Packed");
    AddParameterInputControl(Create(7, {.type = ETime}), layout, 17, L"none");
    AddParameterInputControl(CreatePicture(8), layout, 18, L"none");
    AddParameterInputControl(CreateOnline<CDirectionIndex>(9), layout, 19, L"Index");
    AddParameterInputControl(CreateOnline<CDate<EDate>>(10), layout, 20, L"Date");

    EXPECT_EQ(Parsed(layout.GetXML()), Parsed(LR"(<UILayoutDescription><ApplicationArea>
        <GenericView layoutManager='SingleColumnLayout' viewId='1'>
          <FdtNumericControl controlId='11' label='Travel' tag='1' showInstanceDatasetIcon='0'/>
          <FdtNumericControl controlId='12' label='How far?' tag='2' showInstanceDatasetIcon='0'/>
          <FdtComboBoxControl controlId='13' label='DIRECTION' tag='3' showInstanceDatasetIcon='0'>
            <ChoiceCollection/>
          </FdtComboBoxControl>
          <FdtBitEnumeratedControl controlId='14' label='Bits' tag='4' showInstanceDatasetIcon='0'>
            <BitEnumeratorList>
              <BitEnumerator label='Opens' value='4' tooltip='With air' status='ok'/>
              <BitEnumerator label='Shuts' value='8' tooltip='' status='ok'/>
            </BitEnumeratorList>
          </FdtBitEnumeratedControl>
          <FdtTextControl controlId='15' label='Text' tag='5' showInstanceDatasetIcon='0'/>
          <FdtPackedAsciiControl controlId='16' label='Packed' tag='6' showInstanceDatasetIcon='0'/>
          <FdtComboBoxControl controlId='19' label='Index' tag='9' showInstanceDatasetIcon='0'>
            <ChoiceCollection/>
          </FdtComboBoxControl>
          <FdtDatePickerControl controlId='20' label='Date' tag='10' showInstanceDatasetIcon='0'/>
        </GenericView></ApplicationArea></UILayoutDescription>)"));
}
