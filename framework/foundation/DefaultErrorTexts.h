#pragma once

#include <map>

#include "platform/com/Com.h"

// The built-in English texts of the error codes.
class CDefaultErrorTexts
{
public:
    virtual ~CDefaultErrorTexts() = default;
    virtual void AddText(WORD code, const _bstr_t& text) = 0;
    virtual _bstr_t GetText(WORD code) const = 0;  // "_not_found_" for a code without a text
};

class CDefaultErrorTextsImpl : public CDefaultErrorTexts
{
public:
    CDefaultErrorTextsImpl();
    void AddText(WORD code, const _bstr_t& text) override;
    _bstr_t GetText(WORD code) const override;

private:
    std::map<WORD, _bstr_t> m_texts;
};
