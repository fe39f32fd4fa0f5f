/*
 * Measures what repeated work leaves behind in the process and what many devices online at once
 * cost. Both parts take the holdings of the process before and after the work and divide the
 * growth by the number of repetitions or objects. MeasureLeftovers repeats whole lives of DTM
 * objects and openings of the control, after a baseline that uses none of the product's code.
 * MeasurePlant keeps its objects alive and compares how fast a value is read with one online and
 * with all of them.
 */
#include <deque>

#include "DtmSpecific/ids/ParameterIds.h"
#include "bench/frame/Frame.h"
#include "bench/frame/Product.h"
#include "bench/positioner/Parent.h"
#include "bench/screen/ControlWindow.h"
#include "bench/screen/User.h"
#include "framework/foundation/EditSession.h"
#include "framework/foundation/GIT.h"
#include "tests/benchmark/Benchmark.h"
#include "tests/benchmark/Process.h"

// What the registered libraries leave behind in a frame that runs for weeks, and what a plant full of devices
// costs.
namespace
{
constexpr int Lives = 2000;
constexpr int OnlineLives = 200;  // each reads more than thirty values
constexpr int Openings = 500;
constexpr size_t OnlineObjects = 200;

// Does the work so often, and prints what each time has left behind since the process has settled.
template <class Work>
void PrintLeftovers(const std::string& subject, int times, Work work)
{
    PrintSubject("Left behind by " + subject);
    // The first tenth fills caches and pools and is not counted. Of 2000 times, 200 settle the
    // process and the growth is divided by the other 1800.
    const int settled = times / 10;
    for (int i = 0; i < settled; i++) work();
    // Taken before the watch starts, and the watch is read before the holdings are taken again, so
    // the slow counting is not part of the time.
    const CHoldings before;
    const Stopwatch watch;
    for (int i = settled; i < times; i++) work();
    const double time = watch.GetTime();
    CHoldings().PrintGrowthSince(before, times - settled, "0", "0");
    PrintFigure("...measured so often", times, "");
    PrintFigure("...each time in", time / (times - settled), "ms");
}

// Reads a value from the device, and returns when it has come. The first time the DTM connects, and checks
// the device.
void ReadFromDevice(Bench::CFrame& frame, Bench::CParent& parent)
{
    const IParameterAccessPtr dtm = frame.GetDtm();
    const auto request = [&](EditSessionRequestType type, const _bstr_t& data)
    {
        VARIANT_BOOL accepted = VARIANT_FALSE;
        dtm->ManageEditSession(UIModeOnline, static_cast<long>(type), data, &accepted);
    };
    // Drops the calls that the frame has noted so far; an audit event from an earlier read would
    // otherwise end the wait too soon.
    frame.TakeCalls();
    request(EditSessionRequestType::ReadItem, std::to_wstring(Ids::AOTB::FINAL_VALUE_CUTOFF_HI).c_str());
    request(EditSessionRequestType::AuditEvent, L"<Read/>");  // comes back from behind the read
    // The event alone does not prove that the device was asked, so the parent must have recorded a
    // service as well. Taking the record also empties it for the next read.
    if (!frame.WaitFor("OnAuditTrailEvent") || parent.TakeServices().empty())
        throw std::runtime_error("The device does not answer");
}

// Uses a frame of its own that is gone on return. The callers ask once and pass the type to each
// Create.
_bstr_t GetDeviceType()
{
    Bench::CFrame frame;
    frame.Create(Bench::CreateProduct());
    return Bench::GetFirstDeviceType(frame.GetDtm());
}

// None of our code: an XML document that another thread could use, as the frame's objects are used by a DTM.
void ShareDocument()
{
    const IXMLDOMDocumentPtr document(__uuidof(DOMDocument30));
    CGIT& table = CGIT::GetInstance();
    // Registered and revoked at once, so that what remains comes from the platform and can be set
    // against the figures of the DTM objects.
    table.RevokeInterface(table.RegisterInterface(document, __uuidof(IXMLDOMDocument)));
}

// One whole life, from a new product to the release. Without goesOnline the object is connected
// but no value is requested from the device.
void LiveAndDie(Bench::CParent& parent, const _bstr_t& deviceType, bool goesOnline)
{
    Bench::CFrame frame;
    frame.Create(Bench::CreateProduct(), deviceType);
    frame.Connect(parent.GetCommunication());
    if (goesOnline) ReadFromDevice(frame, parent);
    frame.Disconnect();
    frame.Save();
    frame.Release();
}

void OpenAndClose(Bench::CFrame& frame)
{
    // Declared before the window, so that this reference to the control outlives it.
    const IUnknownPtr control(OnlineControlProgId);
    const Bench::CControlWindow window(control);
    const _bstr_t invokeId =
        frame.OpenControl(control, Bench::WriteFunctionCall(Bench::OnlineParameterization));
    const auto isReady = [&]
    {
        const std::vector<HWND> trees = Bench::GetShownWindows(window.GetHandle(), WC_TREEVIEWW);
        // The tree may not be there yet at the first tries, so the list is checked before its
        // first entry is used.
        return !trees.empty() && Bench::TakesInput(trees.front());
    };
    if (!Bench::WaitUntil(isReady)) throw std::runtime_error("The control does not open");
    frame.CloseControl(invokeId);
    // The same frame serves all openings. Calls that it kept would pile up and look like something
    // the control had left behind.
    frame.TakeCalls();
}
}  // namespace

void MeasureLeftovers()
{
    Bench::CParent parent;
    const _bstr_t deviceType = GetDeviceType();
    PrintLeftovers("Wine alone, each time that threads share an object", Lives, ShareDocument);
    PrintLeftovers("each life of a DTM object below a parent", Lives,
                   [&] { LiveAndDie(parent, deviceType, false); });
    PrintLeftovers("each life of a DTM object that also goes online", OnlineLives,
                   [&] { LiveAndDie(parent, deviceType, true); });

    Bench::CFrame frame;
    frame.Create(Bench::CreateProduct(), deviceType);
    frame.Connect(parent.GetCommunication());
    PrintLeftovers("each opening of the control", Openings, [&] { OpenAndClose(frame); });
}

void MeasurePlant()
{
    Bench::CParent parent;
    const _bstr_t deviceType = GetDeviceType();
    std::deque<Bench::CFrame> frames(OnlineObjects);
    // All objects exist before the holdings are taken, so the growth below is what going online
    // adds, not what creating them costs.
    for (Bench::CFrame& frame : frames) frame.Create(Bench::CreateProduct(), deviceType);

    const auto goOnline = [&](Bench::CFrame& frame)
    {
        frame.Connect(parent.GetCommunication());
        ReadFromDevice(frame, parent);
    };
    const auto measureRead = [&](Bench::CFrame& frame)
    { return MeasureTime([&] { ReadFromDevice(frame, parent); }); };

    PrintSubject("Many DTM objects online at once");
    PrintFigure("DTM objects", OnlineObjects, "");
    // Goes online ahead of the others, so that what is set up only once is not counted for them.
    // The growth and the time below are divided by the remaining 199.
    goOnline(frames.front());
    PrintFigure("The first one reads a value while it is alone in", measureRead(frames.front()), "ms");

    const CHoldings before;
    const Stopwatch watch;
    for (size_t i = 1; i < OnlineObjects; i++) goOnline(frames[i]);
    PrintFigure("One more goes online, and has checked its device, in", watch.GetTime() / (OnlineObjects - 1),
                "ms");
    CHoldings().PrintGrowthSince(before, OnlineObjects - 1);
    // The same read as before, now with 200 objects online; the difference between the two figures
    // is what the others cost it.
    PrintFigure("The first one now reads a value in", measureRead(frames.front()), "ms");
    PrintFigure("The last one reads a value in", measureRead(frames.back()), "ms");
}
