#pragma once

#include "online_ui/common/TextResource.h"

#include <memory>

// Checks a value before it goes to the DTM.
class IValidator
{
public:
    virtual ~IValidator() = default;

    virtual bool Validate(const _bstr_t& text) = 0;
    virtual _bstr_t GetErrorText() const = 0;  // of the last Validate, in the user's language
};

class CValidatorFactory
{
public:
    // For the Validator child of a control's element or of its control data. Null when there is none, or none
    // that makes sense. The texts must outlive the validator.
    static std::unique_ptr<IValidator> CreateValidator(IXMLDOMNode* control, const ITextResource& texts);
};
