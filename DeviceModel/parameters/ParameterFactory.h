#pragma once

#include <memory>

#include "DeviceModel/parameters/ParameterData.h"

class CBitEnumParameter;
class CEnumParameter;
class CFFDateAndTimeParameter;
class CFFDurationParameter;
class CFFTimeValueParameter;
class CFFValueArray;
class CFmsBooleanParameter;
class CNumericParameter;
class CPrimitiveParameter;
class CStringParameter;
class CTimeParameter;
class ICommonServices;
class IVirtualMemory;

// Creates parameters in a store. Their order is the layout of its image. With common services, the names
// become known to the name lookup. A value type of which there are no parameters gives null.
class CParameterFactory
{
public:
    CParameterFactory(IVirtualMemory* store, ICommonServices* commonServices)
        : m_store(*store), m_commonServices(commonServices)
    {
    }

    // The new parameter refers to the data of a table, which must outlive it. Other data are passed by
    // reference and copied, all but the list of choices.
    CPrimitiveParameter* CreateParameter(ParameterID id, const ParameterData* tableData);
    CPrimitiveParameter* CreateParameter(ParameterID id, const ParameterData& data);

    // The same for one kind of parameters; the value types of others give null.
    CNumericParameter* CreateNumericParameter(ParameterID id, CLiteral name, EValueType type);
    CNumericParameter* CreateNumericParameterWithRange(ParameterID id, CLiteral name, EValueType type,
                                                       double minimum, double maximum);
    CNumericParameter* CreateScaledNumericParameter(ParameterID id, CLiteral name, EValueType type,
                                                    double minimum, double maximum, double scaleFactor);
    CNumericParameter* CreateNumericParameterWithDefault(ParameterID id, CLiteral name, EValueType type,
                                                         double minimum, double maximum, double scaleFactor,
                                                         double defaultValue);
    CEnumParameter* CreateEnumParameter(ParameterID id, CLiteral name, EValueType type);
    CBitEnumParameter* CreateBitEnumParameter(ParameterID id, CLiteral name, EValueType type);
    CStringParameter* CreateStringParameter(ParameterID id, CLiteral name, EValueType type, DWORD length);
    CTimeParameter* CreateTimeParameter(ParameterID id, CLiteral name, long displayMode);

protected:
    template <class Parameter>
    Parameter* Create(ParameterID id, const ParameterData& data);

private:
    CPrimitiveParameter* Add(std::unique_ptr<CPrimitiveParameter> parameter);

    IVirtualMemory& m_store;
    ICommonServices* const m_commonServices;
};

// Adds the value types of FOUNDATION Fieldbus.
class CFFParameterFactory : public CParameterFactory
{
public:
    using CParameterFactory::CParameterFactory;

    CFmsBooleanParameter* CreateFmsBooleanParameter(ParameterID id, CLiteral name);
    CFFDurationParameter* CreateFFDurationParameter(ParameterID id, CLiteral name);
    CFFDateAndTimeParameter* CreateFFDateAndTimeParameter(ParameterID id, CLiteral name);
    CFFTimeValueParameter* CreateFFTimeValueParameter(ParameterID id, CLiteral name);
    CFFValueArray* CreateFFValueArray(ParameterID id, CLiteral name, ParameterID elementTypeId,
                                      WORD elementCount);  // the template must exist already
    CStringParameter* CreateFFStringParameter(ParameterID id, CLiteral name, EValueType type, DWORD length);
};
