#pragma once

#include <vector>

#include "DeviceModel/parameters/ParameterTypes.h"

class CDTMParameterDocument;
class CPrimitiveParameter;
class IAuditService;
class ICommonServices;
class CParameters;

// Shows chosen parameters to the frame application, as variables of the parameter document.
class IExportService
{
public:
    virtual ~IExportService() = default;
    virtual bool AddExportedParameter(ParameterID id) = 0;  // false: it is exported already

    // Replaces the document's variables by those of the offline data set. A failure is logged.
    virtual void ExportVariables(CDTMParameterDocument& document) = 0;
    // Into the current data set. The first variable that fails throws; those before it stay set.
    virtual void ReadExportedParameters(CDTMParameterDocument& document) = 0;
};

class CExportServiceBase : public IExportService
{
public:
    // The audit service may be null.
    CExportServiceBase(ICommonServices& commonServices, CParameters& parameters, IAuditService* audit)
        : m_commonServices(commonServices), m_parameters(parameters), m_audit(audit)
    {
    }

    bool AddExportedParameter(ParameterID id) override;
    void ExportVariables(CDTMParameterDocument& document) override;
    void ReadExportedParameters(CDTMParameterDocument& document) override;

protected:
    CParameters& GetParameters() const { return m_parameters; }

private:
    void ReadExportedVariable(IXMLDOMNode* variable);
    bool SetParameterFromVariable(IXMLDOMNode* variable, _bstr_t& errorText);
    bool SetParameterValue(CPrimitiveParameter& parameter, const _bstr_t& text, _bstr_t& errorText);

    ICommonServices& m_commonServices;
    CParameters& m_parameters;
    IAuditService* const m_audit;
    std::vector<ParameterID> m_exported;  // in the order of the document
};
