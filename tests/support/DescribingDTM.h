#pragma once

#include <functional>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "framework/foundation/ValueType.h"
#include "platform/com/Object.h"
#include "platform/interfaces/FdtInterfaces.h"
#include "tests/support/Text.h"

// The DTM as descriptors and fixed pages use it: it gives the descriptions and items that the test has set.
class CDescribingDTM : public CComObject<IParameterAccess, IDTMBaseServices>
{
public:
    void Describe(ParameterID id, long kind, const std::wstring& attributes, const std::wstring& content = {})
    {
        const std::wstring start = L"<ControlData tag='" + std::to_wstring(id) + L"' " + attributes + L">";
        descriptions[id] = {kind, (start + content + L"</ControlData>").c_str()};
    }

    // Since the last call: "describe 2 17" (data set, parameter), "read 17", "request 26 text", "controls".
    std::vector<std::string> TakeCalls() { return std::exchange(m_calls, {}); }

    std::map<ParameterID, std::pair<long, _bstr_t>> descriptions;  // kind and document; any other id fails
    std::map<std::string, _variant_t> items;                       // any other fails
    std::function<void()> onCall;                                  // plays the frame during a recorded call

    STDMETHODIMP GetParameterDescription(long mode, long id, long* kind, BSTR* result) override
    {
        Record("describe " + std::to_string(mode) + " " + std::to_string(id));
        if (!descriptions.contains(id)) return E_FAIL;
        *kind = descriptions[id].first;
        *result = descriptions[id].second.copy();
        return S_OK;
    }
    STDMETHODIMP GetControlsData(long, BSTR, BSTR* result) override
    {
        _bstr_t data = L"<ViewData>";
        for (const auto& [id, description] : descriptions) data += description.second;
        *result = (data + L"</ViewData>").copy();
        return Record("controls");
    }
    STDMETHODIMP ReadWriteParameters(long, BSTR, long id, VARIANT_BOOL, VARIANT_BOOL*) override
    {
        return Record("read " + std::to_string(id));
    }
    STDMETHODIMP ManageEditSession(long, long request, BSTR data, VARIANT_BOOL*) override
    {
        return Record("request " + std::to_string(request) + " " + Text(data));
    }
    STDMETHODIMP GetItem(BSTR name, VARIANT* result) override
    {
        return items.contains(Text(name)) ? VariantCopy(result, &items[Text(name)]) : E_FAIL;
    }

    STDMETHODIMP GetLayoutDescription(BSTR, long, BSTR*) override { return E_NOTIMPL; }
    STDMETHODIMP GetViewData(BSTR, long, long, BSTR*) override { return E_NOTIMPL; }
    STDMETHODIMP SetEngineeringValue(long, long, BSTR, BSTR*) override { return E_NOTIMPL; }
    STDMETHODIMP QueueParameterWrite(long, BSTR, long, VARIANT_BOOL, VARIANT_BOOL*) override
    {
        return E_NOTIMPL;
    }
    STDMETHODIMP CancelParameterReads(BSTR, VARIANT_BOOL, VARIANT_BOOL*) override { return E_NOTIMPL; }
    STDMETHODIMP CancelParameterWrites(BSTR, VARIANT_BOOL, VARIANT_BOOL*) override { return E_NOTIMPL; }
    STDMETHODIMP ExecuteFunctionCall(BSTR, long*) override { return E_NOTIMPL; }
    STDMETHODIMP GetBlockLevelLayout(BSTR, long, long, BSTR*) override { return E_NOTIMPL; }
    STDMETHODIMP CloseRequest(BSTR) override { return E_NOTIMPL; }
    STDMETHODIMP GetText(BSTR, BSTR*) override { return E_NOTIMPL; }
    STDMETHODIMP LockDataSet(VARIANT_BOOL*) override { return E_NOTIMPL; }
    STDMETHODIMP UnlockDataSet(VARIANT_BOOL*) override { return E_NOTIMPL; }
    STDMETHODIMP GetVersionInfo(BSTR*) override { return E_NOTIMPL; }
    STDMETHODIMP GetDTMInfo(BSTR*) override { return E_NOTIMPL; }
    STDMETHODIMP SetItem(BSTR, VARIANT, VARIANT_BOOL*) override { return E_NOTIMPL; }
    STDMETHODIMP RegisterActiveXControl(BSTR, BSTR, IUnknown*, VARIANT_BOOL, VARIANT_BOOL*) override
    {
        return E_NOTIMPL;
    }
    STDMETHODIMP UnregisterActiveXControl(BSTR, VARIANT_BOOL, VARIANT_BOOL*) override { return E_NOTIMPL; }

private:
    HRESULT Record(const std::string& call)
    {
        m_calls.push_back(call);
        if (onCall) onCall();
        return S_OK;
    }

    std::vector<std::string> m_calls;
};
