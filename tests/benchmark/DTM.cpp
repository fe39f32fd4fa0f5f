/*
 * Measures what DTM objects cost the frame that loads them, and how often they read from the
 * device. MeasureObjects times the first object of the process, then one more beside it, and the
 * same again when hundreds exist, which shows whether the cost grows with their number. CountReads
 * connects a frame to a parent that records its services, and takes the record after each piece of
 * work, so that every count belongs to one piece only.
 */
#include <deque>
#include <map>
#include <string>
#include <vector>

#include "bench/frame/Frame.h"
#include "bench/frame/Product.h"
#include "bench/positioner/Parent.h"
#include "framework/foundation/EditSession.h"
#include "tests/benchmark/Benchmark.h"
#include "tests/benchmark/Process.h"

// The registered library, as a frame application meets it.
namespace
{
constexpr size_t ManyObjects = 500;

// The DTM objects of a plant, each in its frame.
class CPlant
{
public:
    CPlant()
    {
        // The first object is created without a device type. Its catalogue supplies the type that
        // Create passes on for all later ones.
        m_frames.emplace_back().Create(Bench::CreateProduct());
        m_deviceType = Bench::GetFirstDeviceType(m_frames.back().GetDtm());
    }

    void GrowTo(size_t count)
    {
        while (m_frames.size() < count) Create(m_frames.emplace_back());
    }

    // The frame is not one of m_frames and is gone at the end, so the plant keeps its size. With
    // 499 frames in it, this one is number 500.
    void MeasureOneMore()
    {
        PrintSubject("DTM object number " + std::to_string(m_frames.size() + 1) + ", configured");
        Bench::CFrame frame;
        const CHoldings before;
        Create(frame);
        CHoldings().PrintGrowthSince(before, 1, "under 1024");

        frame.Save();
        // Closing is the preparation of each run, so it is not timed, and every Create or Open
        // starts from a closed frame.
        const auto release = [&] { frame.Close(); };
        PrintFigure("...is created and configured in", MeasureTime([&] { Create(frame); }, release), "ms",
                    "under 20");
        PrintFigure("...is loaded from a project and configured in",
                    MeasureTime([&] { frame.Open(Bench::CreateProduct()); }, release), "ms");
    }

private:
    void Create(Bench::CFrame& frame) const { frame.Create(Bench::CreateProduct(), m_deviceType); }

    // A deque leaves its elements where they are when it grows at the end, so no frame is ever
    // moved.
    std::deque<Bench::CFrame> m_frames;
    _bstr_t m_deviceType;  // a frame has it from its catalogue
};

void MeasureObjects()
{
    // Started before the plant, whose constructor creates the first object. The figure includes
    // loading the library only if no DTM object has been made in this process before.
    const Stopwatch watch;
    CPlant plant;
    PrintSubject("The first DTM object");
    PrintFigure("...is created and configured, with library and language file, in", watch.GetTime(), "ms");

    plant.MeasureOneMore();
    plant.GrowTo(ManyObjects - 1);
    plant.MeasureOneMore();
}

// Counts the services that are FMS reads and names those that occur more than once. Two reads of
// A, one of B and a write give 3 reads of 2 objects, with A listed as read 2 times.
void PrintReads(const std::string& work, const std::vector<std::string>& services, const std::string& goal)
{
    std::map<std::string, int> reads;
    int count = 0;
    for (const std::string& service : services)
    {
        if (!service.starts_with("FmsRead")) continue;
        reads[service]++;
        count++;
    }
    PrintFigure("FMS reads of " + work, count, "", goal);
    PrintFigure("...of so many objects", static_cast<double>(reads.size()), "");
    for (const auto& [service, times] : reads)
        if (times > 1) PrintFigure("...among them " + service, times, "times");
}

void CountReads()
{
    Bench::CParent parent;
    Bench::CFrame frame;
    frame.Create(Bench::CreateProduct());
    frame.Connect(parent.GetCommunication());

    // The identity check comes first and shows no progress. The worker waits while the frame is in an event.
    std::vector<std::string> identityCheck;
    frame.On("OnProgress",
             [&]
             {
                 // Only the first progress event takes the record. Later ones leave it alone, so
                 // that the reads of the upload stay there to be counted.
                 if (identityCheck.empty()) identityCheck = parent.TakeServices();
             });
    VARIANT_BOOL accepted = VARIANT_FALSE;
    IParameterAccessPtr(frame.GetDtm())
        ->ManageEditSession(UIModeOnline, static_cast<long>(EditSessionRequestType::ConsistencyUpload),
                            _bstr_t(L""), &accepted);
    // That no progress is shown would also be true before the upload begins; the filled list
    // proves that it has begun.
    if (!accepted || !Bench::WaitUntil([&] { return !identityCheck.empty() && !frame.ShowsProgress(); }))
        throw std::runtime_error("The consistency upload does not end");
    PrintSubject("Work with the device");
    PrintReads("the identity check", identityCheck, "5");
    PrintReads("the consistency upload", parent.TakeServices(), "25");

    const auto print = [&] { frame.GetDocumentation(Bench::OnlineParameterization); };
    // One print by itself for the count, as MeasureTime would run 20 of them into the same record.
    print();
    PrintReads("one print", parent.TakeServices(), "about 60");
    PrintFigure("A print from a parent that answers at once takes", MeasureTime(print), "ms");
}
}  // namespace

void MeasureDTM()
{
    MeasureObjects();
    CountReads();
}
