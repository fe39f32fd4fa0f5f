#pragma once

#include "online_ui/common/TextResource.h"
#include "platform/interfaces/FdtInterfaces.h"

#include <optional>

// Asks the DTM for every text, each time: the frame may change the language.
class CTextProvider : public ITextResource
{
public:
    void SetAlternateTextSource(IAlternateTextSource* source) { m_alternateSource = source; }  // goes first
    void SetDtmTextService(IDTMBaseServices* service) { m_dtmService = service; }

    _bstr_t GetText(const _bstr_t& key) const override;
    _bstr_t GetTextById(UITextId id) const override;
    _bstr_t GetLabelText(const _bstr_t& keyOrName) const;  // what the DTM does not know stays as it is

private:
    std::optional<_bstr_t> QueryDtmText(const _bstr_t& key) const;  // an empty text is one

    IAlternateTextSourcePtr m_alternateSource;
    IDTMBaseServicesPtr m_dtmService;
};
