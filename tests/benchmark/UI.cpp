/*
 * Measures how long the documents for the control take to build: the navigation tree, and for two
 * pages the layout and the ViewData. MeasureUI sets up one model whose service answers all the
 * requests, MeasurePage derives the request for the ViewData from the layout of the page, and
 * MeasureDocument times a builder and sets it against the parser's work on the same text. The tree
 * is timed alone, without that comparison.
 */
#include <string>

#include "DeviceModel/ui/ViewBuilder.h"
#include "DtmSpecific/menus/BlockLevelMenuBuilder.h"
#include "DtmSpecific/menus/MenuInitializer.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "tests/benchmark/Benchmark.h"
#include "tests/support/FakeUser.h"
#include "tests/support/PositionerModel.h"

namespace
{
constexpr long ReviewPage = 1005013;
constexpr long LargestBlockPage = 6;

// The yardstick is what the parser needs to load the finished text and to write it out again.
template <class Build>
void MeasureDocument(const std::string& name, Build build)
{
    // Built once outside the timing, so that the ratio below has a finished text to load and the
    // parser's share holds no building.
    const _bstr_t text = build();
    const double time = MeasureTime(build);
    PrintFigure(name + " is built in", time, "ms");
    PrintFigure("...against loading and writing its text", time / MeasureTime([&] { GetXml(LoadXml(text)); }),
                "times", "at most 3");
}

template <class BuildLayout>
void MeasurePage(const std::string& name, IUIService& service, long id, BuildLayout buildLayout)
{
    // As the control asks for the data of a page.
    const CUIElement list = CUIElement::CreateDocument(L"ListOfControls");
    // This extra build only finds out which controls the page has; the request then names them by
    // their tags alone.
    const std::vector<CUIElement> controls = SelectViewControls(buildLayout(), id);
    for (const CUIElement& control : controls) list.Append(L"Control").Set(L"tag", control.Get(L"tag"));
    const _bstr_t request = list.GetXml();

    PrintFigure("Parameters on the " + name, static_cast<double>(controls.size()), "");
    MeasureDocument("Its layout", buildLayout);
    MeasureDocument("Its ViewData", [&] { return service.GetViewData(OnlineDataSet, request, false); });
}
}  // namespace

void MeasureUI()
{
    CPositionerModel model;
    const CFakeUser user;
    IUIService& service = model.uiService;
    CBlockLevelMenuBuilder blocks(service);

    PrintSubject("The documents for the control");
    const auto buildTree = [&] { return service.GetLayoutDescription(user, DeviceMenuName, OnlineDataSet); };
    PrintFigure("The navigation tree with the states of all pages is built in", MeasureTime(buildTree), "ms");
    MeasurePage(
        "review page", service, ReviewPage,
        [&] { return service.GetDefaultLayoutDescription(user, DeviceMenuName, OnlineDataSet, ReviewPage); });
    MeasurePage("largest block page", service, LargestBlockPage,
                [&] { return blocks.GetLayoutDescription(user, LargestBlockPage); });
}
