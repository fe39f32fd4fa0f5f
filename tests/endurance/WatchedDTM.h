/*
 * Relays parameter and edit-session calls to the DTM behind it and records them in the ledger of
 * the given place. Writes, procedures and applies are noted before the call goes on. Entries, and
 * an apply that was not taken, are settled afterwards because they depend on the DTM's answer.
 * Place and ledger are held by reference, so the place must outlive this object.
 */
#pragma once

#include <gtest/gtest.h>

#include "framework/foundation/EditSession.h"
#include "DtmSpecific/ids/ParameterIds.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLUtilities.h"
#include "tests/endurance/Place.h"
#include "tests/support/RelayedDTM.h"
#include "tests/support/Text.h"

// Notes what user interfaces order of the DTM.
class CWatchedDTM final : public CRelayedDTM
{
public:
    explicit CWatchedDTM(CPlace& place) : m_place(place) {}

    STDMETHODIMP SetEngineeringValue(long uiMode, long id, BSTR value, BSTR* refusal) override
    {
        const auto enter = [&](IParameterAccess& dtm)
        {
            EXPECT_TRUE(m_ledger.MayEnter(id, value))
                << "A control enters " << Text(value) << " into " << id << " on its own";
            const HRESULT result = dtm.SetEngineeringValue(uiMode, id, value, refusal);
            // S_OK alone is not enough: S_OK with an empty or null refusal string is accepted,
            // S_OK with a refusal text is not. Without a refusal pointer the entry counts as not
            // accepted.
            const bool isAccepted = result == S_OK && refusal && !SysStringLen(*refusal);
            if (uiMode == UIModeOnline) m_ledger.Enter(id, value, isAccepted);
            if (uiMode == UIModeOnline && isAccepted) m_place.Locate(id, GetLabel(dtm, id), value);
            return result;
        };
        return Pass<IParameterAccessPtr>("SetEngineeringValue", enter);
    }
    STDMETHODIMP QueueParameterWrite(long uiMode, BSTR key, long id, VARIANT_BOOL urgent,
                                     VARIANT_BOOL* result) override
    {
        m_ledger.Order(id);
        return CRelayedDTM::QueueParameterWrite(uiMode, key, id, urgent, result);
    }
    STDMETHODIMP ManageEditSession(long uiMode, long type, BSTR data, VARIANT_BOOL* result) override
    {
        // Stays 0 for requests other than Apply, so the check after the call has nothing to take
        // back for them.
        unsigned apply = 0;
        switch (static_cast<EditSessionRequestType>(type))
        {
        case EditSessionRequestType::Apply:
            m_place.Look();
            apply = m_ledger.Apply(_bstr_t(data));
            break;
        case EditSessionRequestType::ConfirmMode:
            m_ledger.Order(Ids::AOTB::MODE_BLK_TARGET2, data);
            break;
        case EditSessionRequestType::WriteItem:
            // The data is the parameter's id in decimal: "1010" orders 1010, and null data orders
            // 0.
            m_ledger.Order(data ? wcstoul(data, nullptr, 10) : 0);
            break;
        default:
            break;
        }
        const auto manage = [&](IParameterAccess& dtm)
        {
            const HRESULT answer = dtm.ManageEditSession(uiMode, type, data, result);
            const bool isTaken = answer == S_OK && *result == VARIANT_TRUE;
            // The apply was noted before the DTM had answered, so a failed or refused one is
            // withdrawn by the number the ledger gave it.
            if (apply && !isTaken) m_ledger.ForgetApply(apply);
            return answer;
        };
        return Pass<IParameterAccessPtr>("ManageEditSession", manage);
    }
    STDMETHODIMP StartMethod(BSTR context, BSTR name, VARIANT_BOOL* result) override
    {
        m_ledger.StartProcedure();
        return CRelayedDTM::StartMethod(context, name, result);
    }

private:
    static std::wstring GetLabel(IParameterAccess& dtm, long id)
    {
        long kind = 0;
        _bstr_t description;
        // An entry whose description cannot be had is still located, with an empty label.
        if (FAILED(dtm.GetParameterDescription(UIModeOnline, id, &kind, description.GetAddress()))) return {};
        return std::wstring(
            ToView(CXMLUtilities::GetAttributeValue(LoadXml(description), L"/ControlData", L"label", false)));
    }

    CPlace& m_place;
    // Initialized from m_place, so it must stay declared after it.
    CLedger& m_ledger = m_place.ledger;
};
