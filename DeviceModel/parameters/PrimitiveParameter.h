#pragma once

#include "DeviceModel/parameters/ParameterAction.h"
#include "DeviceModel/parameters/ParameterBase.h"

class CPrimitiveParameter;
class CUpdaterBase;
class IVirtualMemory;

enum ValueState : BYTE
{
    ValueUntouched = 0,
    ValueEntered = 1,
    ValueReceived = 4,
};

// A check of what a value means. It runs after each change.
class ISemanticCheck
{
public:
    virtual ~ISemanticCheck() = default;
    virtual bool Check(const CPrimitiveParameter& parameter, _bstr_t& errorText) = 0;
};

// A parameter with one value.
class CPrimitiveParameter : public CParameterBase, public IParameterAction
{
public:
    ~CPrimitiveParameter() override;

    EParameterType GetParameterKind() const override { return EPrimitive; }
    EValueType GetValueType() const { return GetData().type; }

    void SetRawValue(std::span<const BYTE> octets) override;
    size_t GetRawSize() const override;
    std::span<const BYTE> GetRawValue() const override;
    const BYTE* GetValueData() const override;
    bool IsByteOrderNeutral() const;  // false: the value travels with its octets reversed

    _bstr_t GetEngineeringValue() const override;
    virtual void ApplyDefaultValue() {}
    virtual bool CheckValidity(_bstr_t& errorText) const { return CheckSemantics(errorText); }
    virtual bool HoldsRefusedValue() const { return false; }  // as an open edit; it must reach no device
    bool CheckSemantics(_bstr_t& errorText) const;            // true whatever the check finds
    void SetRuntimeEvaluation(std::unique_ptr<ISemanticCheck> check);

    EParameterHandling GetHandling() const { return m_handling; }
    void SetHandling(EParameterHandling handling)
    {
        m_handling = handling;
        m_isHandlingChanged = true;
    }
    bool HasVaryingAccess() const { return m_isHandlingChanged; }  // a relation locks and unlocks it
    bool IsLocked() const { return HasVaryingAccess() && m_handling == ParameterHandlingRead; }
    bool IsVisible() const { return m_visible; }
    void SetVisible(bool visible) { m_visible = visible; }
    bool IsRefreshing() const { return GetData().refreshing; }
    void SetRefreshing(bool refreshing) { ChangeData().refreshing = refreshing; }
    bool IsValueValid() const { return m_freshness == Freshness::Current; }
    void SetValueValid(bool valid)  // true: it has come from the device
    {
        if (valid || !IsUnread()) m_freshness = valid ? Freshness::Current : Freshness::Outdated;
    }
    // Nothing is known of it yet over the present connection, so it takes no input either.
    bool IsUnread() const { return m_freshness == Freshness::Unread; }
    void SetUnread(bool unread)
    {
        if (unread != IsUnread()) m_freshness = unread ? Freshness::Unread : Freshness::Current;
    }
    void FollowUnit(bool isDevicesUnit);  // another has been chosen, or that of the device again
    ValueState GetValueState() const { return m_valueState; }
    long GetUserWord() const { return GetData().userWord; }
    void SetUserWord(long word) { ChangeData().userWord = word; }
    DWORD GetWriteDelay() const { return GetData().writeDelay; }
    void SetWriteDelay(DWORD milliseconds) { ChangeData().writeDelay = milliseconds; }

    // Relations: what else changes with this value.
    void AddUpdater(std::unique_ptr<CUpdaterBase> updater);
    bool DecidesOnAccess() const;  // to others
    bool HasUpdaters() const;
    long RunUpdaters();  // the largest result; 0 without relations
    long RunUpdatersAfterRead();
    long RunUpdatersWithContext(void* context);
    void UpdateLimits();                           // of others, without a word to the user interfaces
    static long GetNotificationCode(long result);  // 0: none

    // The unit is a language key or, where there is none, the value of another parameter.
    virtual _bstr_t GetUnit() const { return GetData().unitKey; }
    void SetUnit(CLiteral key) { ChangeData().unitKey = key; }
    _bstr_t GetUnitText() const override;
    void SetUnitRelation(CPrimitiveParameter* unit);
    CPrimitiveParameter* GetUnitRelation() const;
    bool HasUnitRelation() const { return GetUnitRelation() != nullptr; }
    // What gives the number its meaning: the unit, then the ends of the scale. An end has its unit alone.
    std::vector<CPrimitiveParameter*> GetScale() const;

    // Parameters that are no longer current once this value has changed.
    void AddRelatedParameter(CPrimitiveParameter* parameter);
    const std::vector<CPrimitiveParameter*>& GetRelatedParameters() const;
    bool HasRelatedParameters() const { return !GetRelatedParameters().empty(); }

    void SetPreEditAction(ParameterID method, IOperations* runner) override;
    ParameterID GetPreEditAction() const override;
    void SetPostEditAction(ParameterID method, IOperations* runner) override;
    ParameterID GetPostEditAction() const override;
    void SetPreReadAction(ParameterID method) override { ChangeData().preReadAction = method; }
    ParameterID GetPreReadAction() const override { return GetData().preReadAction; }
    void SetPreWriteAction(ParameterID method) override { ChangeData().preWriteAction = method; }
    ParameterID GetPreWriteAction() const override { return GetData().preWriteAction; }
    void SetPostReadAction(ParameterID method) override { ChangeData().postReadAction = method; }
    ParameterID GetPostReadAction() const override { return GetData().postReadAction; }
    void SetPostWriteAction(ParameterID method) override { ChangeData().postWriteAction = method; }
    ParameterID GetPostWriteAction() const override { return GetData().postWriteAction; }
    bool ExecutePreEditAction();  // false: the edit must not go on
    bool ExecutePostEditAction();

    // The store calls these after the value has changed here, or has come from the device.
    long OnValueChanged();
    long OnValueReceived();

protected:
    CPrimitiveParameter(const ParameterData& data, ParameterID id);

    IVirtualMemory& GetStore() const;
    void SetValueState(ValueState state) { m_valueState = state; }
    virtual void InvalidateRelated(CPrimitiveParameter& related);

private:
    enum class Freshness : BYTE
    {
        Current,
        InFormerUnit,  // current again as soon as that unit is chosen again
        Outdated,
        Unread,
    };

    // What few parameters have; made on first use.
    struct Links;
    Links& GetLinks();
    template <class Run>
    long RunEachUpdater(Run run);

    std::unique_ptr<Links> m_links;
    EParameterHandling m_handling;
    bool m_isHandlingChanged = false;
    bool m_visible = true;
    Freshness m_freshness = Freshness::Current;
    ValueState m_valueState = ValueUntouched;
};
