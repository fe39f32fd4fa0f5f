/*
 * Finds the texts of the user interface by key or by number and remembers what the source has
 * answered. Every lookup goes through QueryDtmText, which tries the known texts first and then one
 * source: the alternate one if it is set, otherwise the DTM's service. An empty optional means
 * that there is no text, and the caller then picks its own substitute: the marked key, the
 * built-in English or the name it was given. Misses are not remembered, so a later call asks
 * again.
 */
#include "online_ui/host/TextProvider.h"
#include "framework/foundation/Conversions.h"
#include "framework/foundation/StringUtilities.h"

namespace
{
struct DefaultText
{
    UITextId id;
    const wchar_t* text;
};

// Rows are searched by id, so their order is free. Placeholders such as {min} are handed out
// unfilled, and whoever shows the text has to replace them.
constexpr DefaultText DefaultTexts[] = {
    {UITextConnected,              L"Connected"                                   },
    {UITextDisconnected,           L"Disconnected"                                },
    {UITextValidModified,          L"ValidModified"                               },
    {UITextInvalidModified,        L"InvalidModified"                             },
    {UITextAllDataLoaded,          L"AllDataLoaded"                               },
    {UITextDefault,                L"Default"                                     },
    {UITextCommunicating,          L"Communication with device is in progress"    },
    {UITextDataSet,                L"Data set"                                    },
    {UITextDataSetLocked,          L"Data set locked"                             },
    {UITextDevice,                 L"Device"                                      },
    {UITextDeviceLocked,           L"Device locked"                               },
    {UITextFailure,                L"Failure"                                     },
    {UITextFunctionalCheck,        L"Functional check"                            },
    {UITextOffSpecification,       L"Off specification"                           },
    {UITextMaintenanceRequired,    L"Maintenance required"                        },
    {UITextOk,                     L"OK"                                          },
    {UITextDiagnosisDeactivated,   L"Diagnosis deactivated"                       },
    {UITextUnknownValidationError, L"Unknown validation error"                    },
    {UITextNumberOutOfRange,       L"Numeric value must be within {min} and {max}"},
    {UITextLengthOutOfRange,       L"String length must be within {min} and {max}"},
    {UITextNoWholeNumber,          L"Input is not a valid whole number"           },
    {UITextNoFloatingNumber,       L"Input is not a valid floating number"        },
    {UITextNotDivisible,           L"Input value must be divisible by {step}"     },
    {UITextModifiedInDevice,       L"Data modified in device"                     },
    {UITextDirectMode,             L"Direct mode"                                 },
    {UITextButtonDisabled,         L"This button is currently disabled!"          },
    {UITextValueNotAvailable,      L"Value is not available!"                     },
    {UITextValueRefreshing,        L"This value is read from device periodically!"},
    {UITextValueModified,          L"This value is modified!"                     },
    {UITextCollapse,               L"Collapse"                                    },
    {UITextExpand,                 L"Expand"                                      },
    {UITextDeviceAndDataSet,       L"Device/Data set"                             },
    {UITextDeviceAndDataSetLocked, L"Device/Data set locked"                      },
    {UITextValueInvalid,           L"Invalid modified"                            },
    {UITextDataSetValue,           L"Data set value"                              },
    {UITextInsecureValue,          L"Insecure value"                              },
    {UITextCyclicRefresh,          L"Cyclic refresh"                              },
    {UITextModified,               L"Modified"                                    },
    {UITextDataSetsDiffer,         L"Instance data set not equal device data set" },
    {UITextConnecting,             L"Connecting"                                  },
    {UITextDisconnecting,          L"Disconnecting"                               },
    {UITextStandBy,                L"Stand by"                                    },
    {UITextDisturbed,              L"Disturbed"                                   },
    {UITextObserver,               L"Observer"                                    },
    {UITextOperator,               L"Operator"                                    },
    {UITextMaintenancePersonnel,   L"Maintenance personnel"                       },
    {UITextPlanningEngineer,       L"Planning Engineer"                           },
    {UITextAdministrator,          L"Administrator"                               },
    {UITextOemService,             L"OEM Service"                                 },
};

// A linear search. The pointer leads to a literal, so nobody has to free it.
const wchar_t* GetDefaultText(UITextId id)  // or null
{
    for (const DefaultText& row : DefaultTexts)
        if (row.id == id) return row.text;
    return nullptr;
}

// The DTM answers the same when it has no text.
_bstr_t MarkAsMissing(const _bstr_t& key)
{
    // The key Abc becomes ##Abc. An empty key gives the bare prefix, which GetLabelText uses for
    // its test.
    return L"##" + key;
}
}  // namespace

_bstr_t CTextProvider::GetText(const _bstr_t& key) const
{
    // A text that is present but empty is returned as it is. The mark stands in just for one that
    // is absent.
    return QueryDtmText(key).value_or(MarkAsMissing(key));
}

_bstr_t CTextProvider::GetTextById(UITextId id) const
{
    const _bstr_t key = L"UI_TEXT_" + CConversions::ulong_to_bstr(id);
    // Whatever the source gives wins over the built-in English, even an empty text.
    if (const std::optional<_bstr_t> text = QueryDtmText(key)) return *text;

    const wchar_t* const english = GetDefaultText(id);
    return english ? _bstr_t(english) : MarkAsMissing(key);
}

_bstr_t CTextProvider::GetLabelText(const _bstr_t& keyOrName) const
{
    const _bstr_t text = GetText(keyOrName);
    // GetText has already replaced a missing text by the marked key, so the prefix is the sign of
    // a miss. A real text that begins with ## would count as one too.
    return CStringUtilities::StartsWith(text, MarkAsMissing(L"")) ? keyOrName : text;
}

std::optional<_bstr_t> CTextProvider::QueryDtmText(const _bstr_t& key) const
{
    // The copy keeps this map alive. If Forget puts a new map in place while the source is being
    // asked, the answer goes into the old one and cannot turn up among the texts of the new
    // language.
    const std::shared_ptr<Texts> known = m_known;  // the language may change during the call
    if (const auto found = known->find(ToView(key)); found != known->end()) return found->second;

    _bstr_t text;
    // A source that is set is the only one asked: when the alternate one fails, the DTM's service
    // is not tried. Without either, the result is a failure like any other.
    const HRESULT result = m_alternateSource ? m_alternateSource->GetText(key, text.GetAddress())
                           : m_dtmService    ? m_dtmService->GetText(key, text.GetAddress())
                                             : E_FAIL;
    // A miss comes in two forms, a failed call or the key sent back with its mark.
    if (FAILED(result) || text == MarkAsMissing(key)) return {};
    // A null string is stored as a real empty one. If a nested call has stored this key in the
    // meantime, try_emplace keeps that entry and returns it.
    return known->try_emplace(std::wstring(ToView(key)), text.length() ? text : _bstr_t(L"")).first->second;
}
