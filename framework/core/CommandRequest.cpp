/*
 * Sorts requests for the worker queue by type and kind, and reports those that are dropped. The
 * predicate picks edit-session requests out of the queue and relies on Leave to decide whether a
 * requester was the last one interested.
 */
#include "framework/core/CommandRequest.h"

#include "framework/foundation/StringUtilities.h"

CommandRequest::~CommandRequest()
{
    // Runs whenever the callback is still set, so it must be emptied before a request that has
    // been carried out is destroyed.
    if (onDropped) Guard("CommandRequest::~CommandRequest", onDropped);
}

bool CommandRequest::IsOrderedWrite() const
{
    using enum EditSessionRequestType;
    return type == CommandRequestType::EditSession &&
           (kind == Apply || kind == WriteItem || kind == ConfirmMode);
}

bool CommandRequest::IsViewsOwn() const
{
    using enum EditSessionRequestType;
    return type == CommandRequestType::EditSession && (kind == ConsistencyUpload || kind == ReadItem);
}

bool CommandRequest::Leave(const _bstr_t& requester)
{
    // Changes nothing here, but an override may remove a requester from the request.
    return ToView(requester) == ToView(requesterKey);
}

CManageEditSessionPredicate::CManageEditSessionPredicate(EditSessionRequestType kind,
                                                         const _bstr_t& requesterKey, bool anyKey)
    : m_kind(kind)
{
    // Without a key the predicate matches every requester. An empty key is still a key and is
    // compared.
    if (!anyKey) m_requesterKey = requesterKey;
}

bool CManageEditSessionPredicate::operator()(CommandRequest* request) const
{
    // Leave comes last because it can change the request: one of another type or kind must not
    // lose its requester.
    return request->type == CommandRequestType::EditSession && request->kind == m_kind &&
           (!m_requesterKey || request->Leave(*m_requesterKey));
}
