#pragma once

#include "online_ui/common/TextResource.h"
#include "platform/interfaces/FdtInterfaces.h"

#include <map>
#include <memory>
#include <optional>
#include <string>

// Asks the DTM for each text once in each language.
class CTextProvider : public ITextResource
{
public:
    void SetAlternateTextSource(IAlternateTextSource* source) { m_alternateSource = source; }  // goes first
    void SetDtmTextService(IDTMBaseServices* service) { m_dtmService = service; }
    void Forget() { m_known = std::make_shared<Texts>(); }  // the language has changed

    _bstr_t GetText(const _bstr_t& key) const override;
    _bstr_t GetTextById(UITextId id) const override;
    _bstr_t GetLabelText(const _bstr_t& keyOrName) const;  // what the DTM does not know stays as it is

private:
    using Texts = std::map<std::wstring, _bstr_t, std::less<>>;

    std::optional<_bstr_t> QueryDtmText(const _bstr_t& key) const;  // an empty text is one

    IAlternateTextSourcePtr m_alternateSource;
    IDTMBaseServicesPtr m_dtmService;
    std::shared_ptr<Texts> m_known = std::make_shared<Texts>();  // what the DTM has given, by their keys
};
