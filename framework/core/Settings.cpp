/*
 * Fills DTMSettings from an XML file by walking tables of keys. Each row names an element's key,
 * the attribute to read and the member that gets the value. Both public functions run the same
 * loop over a table of their own, and each loads the file anew. A member changes only once its
 * text has been found and converted, so the struct has to come in with usable defaults.
 */
#include "framework/core/Settings.h"

#include <span>
#include <variant>

#include "framework/foundation/Conversions.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/Logger.h"
#include "framework/foundation/ProcessObjects.h"
#include "framework/foundation/TextFormatter.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"

namespace
{
using Text = _bstr_t DTMSettings::*;
using Switch = bool DTMSettings::*;
using Time = DWORD DTMSettings::*;

// What a time in seconds is called in the warning, and how large it may be.
struct Range
{
    const wchar_t* name;
    DWORD maximum;
};

constexpr Range ShortCycle = {L"Update cycle", 30};
constexpr Range LongCycle = {L"Update cycle", 600};
constexpr Range Timeout = {L"Timeout", 600};

struct Key
{
    const wchar_t* name;
    const wchar_t* attribute;
    std::variant<Text, Switch, Time> member;
    const Range* seconds;  // a time without it is in milliseconds
};

// clang-format off
constexpr Key LoggerKeys[] = {
    {L"Logger", L"LogLevel",    &DTMSettings::logLevel,    nullptr},
    {L"Logger", L"LogFilename", &DTMSettings::logFileName, nullptr},
    {L"Logger", L"Truncate",    &DTMSettings::truncateLog, nullptr},
};

// In the order in which they are read.
constexpr Key OtherKeys[] = {
    {L"CyclicParameterReading",                     L"TimeInterval", &DTMSettings::cyclicParameterReading,           nullptr    },
    {L"DispatchMessageOnWaitForResponse",           L"TurnedOn",     &DTMSettings::dispatchMessageOnWaitForResponse, nullptr    },
    {L"IdentificationUpdatingCycle",                L"TimeInterval", &DTMSettings::identificationCycle,              &ShortCycle},
    {L"IdentificationAreaNodeAddressUpdatingCycle", L"TimeInterval", &DTMSettings::nodeAddressCycle,                 &ShortCycle},
    {L"DeviceSatusUpdatingCycle",                   L"TimeInterval", &DTMSettings::deviceStatusCycle,                &ShortCycle},
    {L"DeviceConditionUpdatingCycle",               L"TimeInterval", &DTMSettings::deviceConditionCycle,             &LongCycle },
    {L"ConnectTimeout",                             L"Timeout",      &DTMSettings::connectTimeout,                   &Timeout   },
    {L"TransactionTimeout",                         L"Timeout",      &DTMSettings::transactionTimeout,               &Timeout   },
    {L"DisconnectTimeout",                          L"Timeout",      &DTMSettings::disconnectTimeout,                &Timeout   },
    {L"ShowFunctionsForTesting",                    L"TurnedOn",     &DTMSettings::showFunctionsForTesting,          nullptr    },
    {L"UseDeviceAddressAsNodeAddress",              L"TurnedOn",     &DTMSettings::useDeviceAddressAsNodeAddress,    nullptr    },
    {L"ShowBlockExecution",                         L"TurnedOn",     &DTMSettings::showBlockExecution,               nullptr    },
};
// clang-format on

void Take(const Key&, const _bstr_t& text, _bstr_t& value)
{
    value = text;
}

void Take(const Key&, const _bstr_t& text, bool& value)
{
    value = CConversions::to_bool(text);
}

void Take(const Key& key, const _bstr_t& text, DWORD& milliseconds)
{
    // A row without a Range stores its number as it stands: 10000 for CyclicParameterReading stays
    // 10000. With a Range, the number is compared in seconds before it is multiplied, so the
    // largest product is 600 * 1000 = 600000, which fits a DWORD. Under ShortCycle, 30 becomes
    // 30000, while 31 is reported and leaves the member as it was. Zero passes the check and is
    // stored as 0.
    const DWORD number = CConversions::to_uint(text, 10);
    if (!key.seconds)
        milliseconds = number;
    else if (number <= key.seconds->maximum)
        milliseconds = number * 1000;
    else
    {
        const _bstr_t warning =
            FormatText(L"%s value of '%s' is out of range. Value is set to %d s in DtmSettings.xml but the "
                       L"range of the %s value is 0 s to %d s.",
                       {key.seconds->name, key.name, number, key.seconds->name, key.seconds->maximum});
        GetLogger().Log(LOG_LEVEL_WARNING, {}, CLocation(_bstr_t()), warning, {});
    }
}

void Read(const CLocation& here, const _bstr_t& path, std::span<const Key> keys, DTMSettings& settings)
{
    // Declared outside the lambda because the loop below searches it. The load has a guard of its
    // own, so that the function returns before it would search a document that failed to load.
    IXMLDOMDocument2Ptr file;
    const auto load = [&] { file = GetXMLLoader().LoadFromFile(path, false, GetNullNamespaceManager()); };
    if (FAILED(Guard(here, load, path))) return;

    for (const Key& key : keys)
    {
        const auto read = [&]
        {
            const IXMLDOMNodePtr element = SelectNodeByAttribute(file, L"//add", L"key", key.name);
            // A missing element ends only the lambda, which counts as success: the member keeps
            // its value and the loop goes on with the next key.
            if (!element) return;
            const _bstr_t text = CXMLUtilities::GetAttributeValue(element, L"", key.attribute, true);
            // The lambda is compiled for each kind of member, and overload resolution then picks
            // the Take for it. A non-const reference binds no converted value, so a bool member
            // cannot end up in the DWORD version.
            std::visit([&](auto member) { Take(key, text, settings.*member); }, key.member);
        };
        if (FAILED(Guard(here, read, key.name))) return;
    }
}
}  // namespace

void ReadLoggerSettings(const _bstr_t& path, DTMSettings& settings)
{
    Read("ReadLoggerSettings", path, LoggerKeys, settings);
}

void ReadSettings(const _bstr_t& path, DTMSettings& settings)
{
    Read("ReadSettings", path, OtherKeys, settings);
}
