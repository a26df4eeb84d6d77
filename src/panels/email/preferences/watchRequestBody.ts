import { getWatchTargetsIncludingInput } from './watchTargets.ts'
import type { WatchDraft } from './watches.ts'

export type WatchBody = ReturnType<typeof getWatchRequestBody>

/**
 * Returns the body of the request that saves a watch. For an existing watch, it only contains the
 * inboxes if the user has selected others. Otherwise, the service keeps the current ones.
 */
export function getWatchRequestBody(draft: WatchDraft, saved: WatchDraft) {
  const {
    topic,
    expires_at,
    account_reference,
    all_accounts,
    next_type: _nextType,
    next_value: _nextValue,
    ...otherFields
  } = draft
  const isNew = !draft.id
  const hasNewInboxes = hasSelectedOtherInboxes(draft, saved)
  const options = {
    topic,
    expires_at: expires_at || null,
    ...(draft.email_enabled &&
      (isNew || hasNewInboxes) && {
        account_reference: account_reference.trim() || null,
        all_accounts,
      }),
  }
  return {
    ...otherFields,
    // The service expects the options twice: here and in `watch_options`.
    ...options,
    targets: getWatchTargetsIncludingInput(draft),
    ...(!isNew && { selection_changed: hasNewInboxes }),
    watch_options: options,
  }
}

function hasSelectedOtherInboxes(draft: WatchDraft, saved: WatchDraft): boolean {
  if (draft.all_accounts !== saved.all_accounts) return true
  // An empty field means that the user keeps the current inboxes.
  const inbox = draft.account_reference
  return inbox.trim() !== '' && inbox !== saved.account_reference
}
