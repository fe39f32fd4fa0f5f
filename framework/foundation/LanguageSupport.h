#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "framework/foundation/AutoLock.h"
#include "framework/foundation/Location.h"

// The texts of one language by their keys. A key without a text shows itself with a prefix, so that it is
// noticed.
class CLanguageSupport
{
public:
    virtual ~CLanguageSupport() = default;
    virtual bool HasText(const _bstr_t& key) const = 0;
    virtual void SetLanguageFromFile(const _bstr_t& path, const _bstr_t& languageId, bool keepTexts) = 0;
    virtual void SetLanguageFromBinaryFile(const _bstr_t& path, bool keepTexts) = 0;
    virtual void SetLanguageFromString(const _bstr_t& xml, const _bstr_t& languageId, bool keepTexts) = 0;
    virtual _bstr_t GetText(const _bstr_t& key) const = 0;
    virtual _bstr_t GetErrorTextKey(WORD code) const = 0;
    virtual _bstr_t GetLanguage() const = 0;  // the language id as decimal text, such as 1033
    virtual void Clear() = 0;
    virtual void SetMissingTextPrefix(const _bstr_t& prefix) = 0;
    virtual void SetText(const _bstr_t& key, const _bstr_t& text) = 0;

    // Sets the first of these languages that the file lists, and keeps the texts that it lacks. True when the
    // language has changed. The file in use is not read again to find that nothing changes.
    virtual bool ChooseLanguageFromFile(const _bstr_t& path, const std::vector<_bstr_t>& languageIds) = 0;
};

class CLanguageSupportImpl : public CLanguageSupport
{
public:
    bool HasText(const _bstr_t& key) const override;
    void SetLanguageFromFile(const _bstr_t& path, const _bstr_t& languageId, bool keepTexts) override;
    void SetLanguageFromBinaryFile(const _bstr_t& path, bool keepTexts) override;
    void SetLanguageFromString(const _bstr_t& xml, const _bstr_t& languageId, bool keepTexts) override;
    _bstr_t GetText(const _bstr_t& key) const override;
    _bstr_t GetErrorTextKey(WORD code) const override;
    _bstr_t GetLanguage() const override;
    void Clear() override;
    void SetMissingTextPrefix(const _bstr_t& prefix) override;
    void SetText(const _bstr_t& key, const _bstr_t& text) override;
    bool ChooseLanguageFromFile(const _bstr_t& path, const std::vector<_bstr_t>& languageIds) override;

private:
    void ReadTexts(IXMLDOMDocument2* document, const CLocation& here, const _bstr_t& languageId,
                   bool keepTexts);

    _bstr_t m_file;
    _bstr_t m_language;
    std::vector<_bstr_t> m_listedLanguages;  // of the document that was read last
    std::map<std::wstring, _bstr_t, std::less<>> m_texts;
    _bstr_t m_missingTextPrefix = L"##";
    mutable CCriticalSection m_section;
};

_bstr_t GetLanguageText(const _bstr_t& key);
_bstr_t FormatLanguageText(const _bstr_t& key, const _bstr_t& argument);  // fills the first "{0}"

// Replaces the values "{key}" of all attributes in a document by the texts of their keys.
class CTranslator
{
public:
    static void TranslateAttributeValues(IXMLDOMNode* node);
    static _bstr_t Translate(const _bstr_t& value);  // one value; any other than "{key}" stays
};
