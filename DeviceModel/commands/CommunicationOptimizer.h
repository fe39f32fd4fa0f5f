#pragma once

#include <set>

#include "DeviceModel/parameters/ParameterTypes.h"
#include "framework/foundation/AutoLock.h"

class CCommandAssembler;
class CCommandSelector;
class CFFCommand;
class IParameters;
struct CTransactionItem;

// Remembers which parameters of the online data set are about to be read: one read brings several of them.
// No operation throws.
class ICommunicationOptimizer
{
public:
    virtual ~ICommunicationOptimizer() = default;
    virtual void ForgetParameter(ParameterID id) = 0;  // its value has arrived
    virtual void MarkParameterCurrent(ParameterID id) = 0;
    // Whoever gets true reads the parameter. Until then, all that comes with it needs no other read.
    virtual bool IsReadNeeded(ParameterID id) = 0;
    virtual void ForgetAll() = 0;
    virtual void ForgetCommandParameters(ParameterID id) = 0;  // all that is read together with this one
};

class CCommunicationOptimizer : public ICommunicationOptimizer
{
public:
    CCommunicationOptimizer(const CCommandSelector& selector, const CCommandAssembler& assembler,
                            const IParameters& parameters)
        : m_selector(selector), m_assembler(assembler), m_parameters(parameters)
    {
    }

    void ForgetParameter(ParameterID id) override;
    void MarkParameterCurrent(ParameterID id) override;
    bool IsReadNeeded(ParameterID id) override;
    void ForgetAll() override;
    void ForgetCommandParameters(ParameterID id) override;
    bool IsListed(ParameterID id) const;

private:
    const CFFCommand* GetReadCommand(ParameterID id) const;        // or null
    ParameterID GetCarriedId(const CTransactionItem& item) const;  // 0: of nothing that could be listed

    const CCommandSelector& m_selector;
    const CCommandAssembler& m_assembler;
    const IParameters& m_parameters;
    std::set<ParameterID> m_listed;
    mutable CCriticalSection m_section;
};
