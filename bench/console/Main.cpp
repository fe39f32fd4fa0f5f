/*
 * Runs the DTM once against the simulated positioner and prints its review page, without a window.
 * Run puts the requested faults in place, ShowReviewPage takes the DTM from creation to release,
 * and CMessages prints whatever the DTM reports meanwhile. Whether it has reported anything
 * decides if the page or the last bus requests are printed, and also the exit code. Errors thrown
 * on the way reach main, which turns them into a line on stderr and an exit code.
 */
#include <algorithm>
#include <cstdio>
#include <fcntl.h>
#include <io.h>
#include <span>
#include <stdexcept>

#include "bench/console/Documents.h"
#include "bench/frame/Frame.h"
#include "bench/frame/Product.h"
#include "bench/positioner/Document.h"
#include "bench/positioner/Faults.h"
#include "bench/positioner/Parent.h"

// A frame application for the terminal: it lets the DTM read a simulated positioner and shows what it prints.
namespace
{
using namespace Bench;

enum ExitCode
{
    Done = 0,
    Failed = 1,
    WrongUsage = 2,
};

// In one piece: a console cannot put a character together from single octets.
void Print(const std::string& text)
{
    // This goes past the buffer of stdout, so text printed through stdio would not keep its order
    // with it.
    _write(_fileno(stdout), text.data(), static_cast<unsigned>(text.size()));
}

// Shows what the DTM tells the user, as it comes.
class CMessages
{
public:
    // The handlers hold this object's address, so it must stay in place as long as the frame makes
    // calls.
    explicit CMessages(CFrame& frame)
    {
        frame.On("OnErrorMessage",
                 [this](const Call& call, Reply&) { Show("The DTM reports an error:", call.arguments[0]); });
        frame.On("UserDialog", [this](const Call& call, Reply&)
                 { Show("The DTM opens a dialog:", FormatUserMessage(call.arguments[0])); });
        if (_isatty(_fileno(stderr)))  // a log would keep every step
            frame.On("OnProgress", [this](const Call& call, Reply&) { ShowProgress(call); });
    }

    bool AreShown() const { return m_areShown; }

private:
    void Show(const std::string& heading, const std::string& text)
    {
        m_areShown = true;
        // The progress text has to go first, or the message would mix with it on a terminal.
        SetStatusLine("");
        Print("\n" + heading + "\n" + Indent(text, 2));
    }

    void ShowProgress(const Call& call)
    {
        const bool isShown = call.arguments[2] == "true" && !call.arguments[0].empty();
        SetStatusLine(isShown ? call.arguments[0] + " " + call.arguments[1] + " %" : "");
    }

    void SetStatusLine(const std::string& text)
    {
        // Blanks overwrite the old text, and the second return leaves the cursor at the start.
        // While no progress has been shown the width is 0 and nothing is written, which keeps logs
        // free of control characters.
        if (m_statusWidth) std::fprintf(stderr, "\r%*s\r", m_statusWidth, "");
        m_statusWidth = std::fprintf(stderr, "%s", text.c_str());
        std::fflush(stderr);
    }

    bool m_areShown = false;
    int m_statusWidth = 0;
};

void PrintLastRequests(const std::vector<std::string>& services)
{
    Print("\nNo values are shown, as they would not be the device's. The last requests on the bus:\n");
    // last() must not be asked for more than there are, so three services give three lines and
    // twenty give the last five.
    for (const std::string& service : std::span(services).last(std::min<size_t>(services.size(), 5)))
        Print("  " + service + "\n");
}

ExitCode ShowReviewPage(CParent& parent)
{
    CFrame frame;
    const CMessages messages(frame);
    frame.Create(CreateProduct());
    frame.Connect(parent.GetCommunication());
    Print("The DTM is reading the simulated positioner...\n");
    const std::string page = FromBstr(frame.GetDocumentation(OnlineParameterization));

    // Without the device the DTM prints the values that it has stored.
    const bool isRead = !messages.AreShown();
    // Decided right after the page was fetched: a message up to then means that the page may hold
    // stored values.
    if (isRead)
        Print("\n" + FormatDocumentation(page));
    else
        PrintLastRequests(parent.TakeServices());

    frame.Save();
    frame.Release();
    // The saved data belong to the frame's project and can still be read after the release.
    const size_t size = frame.GetProject().Get(FromBstr(frame.GetSystemTag())).size();
    Print("\nThe project is saved (" + std::to_string(size) + " bytes) and the DTM released.\n");
    // Asked again, since saving or releasing can bring a message too. Then the values are printed
    // and the program still ends with Failed.
    return messages.AreShown() ? Failed : Done;
}

ExitCode Run(std::span<char*> faults)
{
    CParent parent;
    // The faults are in place before the DTM is created, so they can already strike while it
    // connects.
    for (const char* const fault : faults) parent.Inject(fault);

    const ExitCode result = ShowReviewPage(parent);
    for (const std::string& fault : parent.GetUnusedFaults())
        Print(fault + " did not happen: there was no such request.\n");
    // Only a failed run with faults gets this hint; the faults may well be its cause.
    if (result == Failed && !faults.empty())
        Print("You have asked for faults. Without them, ./run shows the values.\n");
    return result;
}

ExitCode PrintHelp()
{
    Print("./run [FAULT...] opens a frame application in a window, with the DTM and its user interface on a\n"
          "simulated positioner. Without a display it shows the DTM's review page; DISPLAY= ./run always "
          "does.\n"
          "./run --pictures FOLDER writes a picture of every page of the user interface.\n\n"
          "Faults of the bus and the device happen to all requests or to some. The window has a menu for "
          "them:\n"
          "  ./run SlowBus=100 'ServiceError=603 FmsRead 1105'\n\n" +
          CFaultList::GetHelp() +
          "\nThe DTM waits 30 s for an answer (XML/DTMSettings.xml). Without a window, ./run ends with 1 "
          "after an\n"
          "error or a dialog of the DTM.\n");
    return Done;
}
}  // namespace

int main(int argumentCount, char** arguments)
{
    // COM must be ready on this thread before the DTM is created.
    CoInitialize(nullptr);
    SetConsoleOutputCP(CP_UTF8);
    _setmode(_fileno(stdout), _O_BINARY);  // lines end as the shell expects it
    _setmode(_fileno(stderr), _O_BINARY);
    const std::span<char*> orders(arguments + 1, argumentCount - 1);
    try
    {
        // Help is recognized only as the first argument; everything else is taken as a list of
        // faults.
        return !orders.empty() && std::string_view(orders[0]) == "--help" ? PrintHelp() : Run(orders);
    }
    catch (const std::invalid_argument& error)
    {
        // std::invalid_argument is not a std::runtime_error, so a wrong argument and a failure at
        // run time get different exit codes.
        std::fprintf(stderr, "%s. ./run --help lists what can go wrong.\n", error.what());
        return WrongUsage;
    }
    catch (const std::runtime_error& error)
    {
        std::fprintf(stderr, "%s.\n", error.what());
        return Failed;
    }
}
