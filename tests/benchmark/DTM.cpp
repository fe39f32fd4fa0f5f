#include <windows.h>

#include <psapi.h>  // these two after windows.h
#include <tlhelp32.h>

#include <deque>
#include <map>
#include <string>
#include <vector>

#include "bench/frame/Frame.h"
#include "bench/frame/Product.h"
#include "bench/positioner/Parent.h"
#include "framework/foundation/EditSession.h"
#include "tests/benchmark/Benchmark.h"

// The registered library, as a frame application meets it.
namespace
{
constexpr size_t ManyObjects = 500;
constexpr double Kilobyte = 1024;

// Of the whole process: the library and the XML parser do not use the operator new of this program.
double GetHeapSize()
{
    HANDLE heaps[32];
    const DWORD count = std::min<DWORD>(GetProcessHeaps(std::size(heaps), heaps), std::size(heaps));
    double size = 0;
    for (DWORD i = 0; i < count; i++)
    {
        HeapLock(heaps[i]);
        for (PROCESS_HEAP_ENTRY entry{}; HeapWalk(heaps[i], &entry);)
            if (entry.wFlags & PROCESS_HEAP_ENTRY_BUSY) size += entry.cbData + entry.cbOverhead;
        HeapUnlock(heaps[i]);
    }
    return size;
}

double GetWorkingSet()
{
    PROCESS_MEMORY_COUNTERS counters{};
    GetProcessMemoryInfo(GetCurrentProcess(), &counters, sizeof counters);
    return static_cast<double>(counters.WorkingSetSize);
}

int CountThreads()
{
    const HANDLE snapshot = CreateToolhelp32Snapshot(TH32CS_SNAPTHREAD, 0);
    THREADENTRY32 entry{};
    entry.dwSize = sizeof entry;
    int count = 0;
    for (BOOL found = Thread32First(snapshot, &entry); found; found = Thread32Next(snapshot, &entry))
        count += entry.th32OwnerProcessID == GetCurrentProcessId();
    CloseHandle(snapshot);
    return count;
}

// Wine's GetProcessHandleCount always says 0.
int CountHandles()
{
    constexpr ULONG_PTR Step = 4;
    constexpr size_t MostHandles = 50 * ManyObjects;
    int count = 0;
    for (ULONG_PTR handle = Step; handle < MostHandles * Step; handle += Step)
    {
        DWORD flags = 0;
        count += GetHandleInformation(reinterpret_cast<HANDLE>(handle), &flags) != FALSE;
    }
    return count;
}

// The DTM objects of a plant, each in its frame.
class CPlant
{
public:
    CPlant()
    {
        m_frames.emplace_back().Create(Bench::CreateProduct());
        m_deviceType = Bench::GetFirstDeviceType(m_frames.back().GetDtm());
    }

    void GrowTo(size_t count)
    {
        while (m_frames.size() < count) Create(m_frames.emplace_back());
    }

    void MeasureOneMore()
    {
        Bench::CFrame frame;
        const double heap = GetHeapSize();
        const int threads = CountThreads();
        const int handles = CountHandles();
        Create(frame);
        PrintFigure("DTM object number", static_cast<double>(m_frames.size() + 1), "");
        PrintFigure("...takes on the heap (goal: under 1024)", (GetHeapSize() - heap) / Kilobyte, "KB");
        PrintFigure("...has threads", CountThreads() - threads, "");
        PrintFigure("...has handles", CountHandles() - handles, "");

        frame.Save();
        const auto release = [&] { frame.Close(); };
        PrintFigure("...is created and configured in (goal: under 20)",
                    MeasureTime([&] { Create(frame); }, release), "ms");
        PrintFigure("...is loaded from a project and configured in",
                    MeasureTime([&] { frame.Open(Bench::CreateProduct()); }, release), "ms");
    }

private:
    void Create(Bench::CFrame& frame) const { frame.Create(Bench::CreateProduct(), m_deviceType); }

    std::deque<Bench::CFrame> m_frames;
    _bstr_t m_deviceType;  // a frame has it from its catalogue
};

void MeasureObjects()
{
    const auto start = std::chrono::steady_clock::now();
    CPlant plant;
    const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
    PrintFigure("The first DTM object, with library and language file, takes", time.count(), "ms");

    plant.MeasureOneMore();
    const double workingSet = GetWorkingSet();
    plant.GrowTo(ManyObjects - 1);
    PrintFigure("With each further one the working set grows by",
                (GetWorkingSet() - workingSet) / (ManyObjects - 2) / Kilobyte, "KB");
    plant.MeasureOneMore();
}

void PrintReads(const std::string& work, const std::vector<std::string>& services)
{
    std::map<std::string, int> reads;
    int count = 0;
    for (const std::string& service : services)
    {
        if (!service.starts_with("FmsRead")) continue;
        reads[service]++;
        count++;
    }
    PrintFigure(("FMS reads of " + work).c_str(), count, "");
    PrintFigure("...of so many objects", static_cast<double>(reads.size()), "");
    for (const auto& [service, times] : reads)  // MODE_BLK has a read command for each of its forms
        if (times > 1) PrintFigure(("...among them " + service).c_str(), times, "times");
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
                 if (identityCheck.empty()) identityCheck = parent.TakeServices();
             });
    VARIANT_BOOL accepted = VARIANT_FALSE;
    IParameterAccessPtr(frame.GetDtm())
        ->ManageEditSession(UIModeOnline, static_cast<long>(EditSessionRequestType::ConsistencyUpload),
                            _bstr_t(L""), &accepted);
    if (!accepted || !Bench::WaitUntil([&] { return !identityCheck.empty() && !frame.ShowsProgress(); }))
        throw std::runtime_error("The consistency upload does not end");
    PrintReads("the identity check (goal: 5)", identityCheck);
    PrintReads("the consistency upload (goal: 25)", parent.TakeServices());

    const auto print = [&] { frame.GetDocumentation(Bench::OnlineParameterization); };
    print();
    PrintReads("one print (goal: about 60)", parent.TakeServices());
    PrintFigure("A print from a parent that answers at once takes", MeasureTime(print), "ms");
}
}  // namespace

void MeasureDTM()
{
    MeasureObjects();
    CountReads();
}
