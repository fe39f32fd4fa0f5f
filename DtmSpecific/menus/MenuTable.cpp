/*
 * Turns page rows into builder calls: AddRows passes each row in order to AddRow, which picks the
 * call by the row's kind and the use of the page.
 */
#include "DtmSpecific/menus/MenuTable.h"

#include "DeviceModel/ui/MenuDefinition.h"

namespace MenuTables
{
namespace
{
constexpr bool Visible = true;

void AddParameter(IMenuBuilder& builder, ParameterID id, bool readOnly)
{
    constexpr bool AutoSize = false;
    constexpr bool DataSetIcon = false;
    builder.AddParameter(id, Visible, readOnly, AutoSize, NoHelpContext, NoControlWidth, DataSetIcon);
}

void AddRow(IMenuBuilder& builder, const Row& row, PageUse use)
{
    switch (row.kind)
    {
    case Row::Kind::Parameter:
        // Only LookOnly locks this kind; Screen and Print pass false for readOnly.
        return AddParameter(builder, row.parameter, use == PageUse::LookOnly);
    case Row::Kind::ReadOnly:
        return AddParameter(builder, row.parameter, true);
    case Row::Kind::ReadOnlyOnScreen:
        // Screen and LookOnly both give read-only here; Print passes false.
        return AddParameter(builder, row.parameter, use != PageUse::Print);
    case Row::Kind::Caption:
        return builder.AddCaption(row.text, use == PageUse::Print ? L"" : row.help, Visible);
    case Row::Kind::GapInPrint:
        // Gap is itself a Caption row, so this inner call goes one level deep and ends.
        if (use == PageUse::Print) AddRow(builder, Gap, use);
        return;
    case Row::Kind::Button:
        return builder.AddMethodButton(row.text, Visible);
    case Row::Kind::NewRow:
        return builder.NewRow();
    case Row::Kind::NextColumn:
        return builder.NextColumn();
    }
}
}  // namespace

void AddRows(IMenuBuilder& builder, std::span<const Row> rows, PageUse use)
{
    for (const Row& row : rows) AddRow(builder, row, use);
}
}  // namespace MenuTables
