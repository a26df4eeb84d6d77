/*
 * Loads the messages of one cleanup group page by page and lets the user mark exceptions. The page
 * number is local, but the marks belong to the choices shared by all groups, so they outlast a
 * change of page. Each response carries the token of the cleanup state that it describes, and it
 * is displayed only if that is still the current one.
 */
import { useState } from 'react'
import { useLoad } from '../../../../kit/data/index.ts'
import { RecordOrStatus } from '../../../../kit/ui/index.ts'
import { setEmailKept, type BatchChoices } from './batch.ts'
import { CleanupPagination } from './CleanupPagination.tsx'
import { loadCleanupGroupMessages, type CleanupRun } from './cleanup.ts'

interface GroupMessagesProps {
  cleanup: CleanupRun
  groupKey: string
  /**
   * Emails to keep, by their ID. Having the key is what counts as kept; the checkbox doesn't look
   * at the value.
   */
  keptEmails: BatchChoices['keptEmails']
  changeChoices: (change: (choices: BatchChoices) => BatchChoices) => void
}

/**
 * Lists the emails of a group, with a checkbox for each email that should stay in the folder
 * instead of being moved.
 */
export function CleanupGroupMessages(props: GroupMessagesProps) {
  const { cleanup, groupKey, keptEmails, changeChoices } = props
  // Starts at 0 for the first page. Collapsing the card unmounts this component, so expanding it
  // again starts from the first page.
  const [page, setPage] = useState(0)
  // The token and the page are part of the key, so a change of either loads the messages again.
  // Keeping the previous data avoids an empty list between pages, but it can also bring back
  // messages from an older token, which is why the token is checked below. Paging is disabled
  // while previous data is displayed.
  const messages = useLoad(
    ['cleanup messages', cleanup.id, cleanup.review_token, groupKey, page],
    (signal) => loadCleanupGroupMessages(cleanup, groupKey, page, signal),
    { keepPreviousData: true },
  )
  return (
    <RecordOrStatus loadState={messages}>
      {({ items, more, review_token: token }) =>
        // If the tokens differ, these messages belong to an earlier state of the cleanup. Hide them
        // until the current ones have loaded.
        token !== cleanup.review_token ? null : (
          <div aria-busy={messages.isPreviousData}>
            {items.map(({ id, subject, from, reason }) => (
              <label key={id} className="qv-cleanup-message">
                <input
                  type="checkbox"
                  aria-label={`Keep ${subject || '(No subject)'}`}
                  checked={id in keptEmails}
                  onChange={({ target: { checked } }) =>
                    changeChoices((current) => setEmailKept(current, { id, groupKey }, checked))
                  }
                />
                <span>
                  Keep · {subject || '(No subject)'}{' '}
                  <small>{[from, reason].filter(Boolean).join(' · ')}</small>
                </span>
              </label>
            ))}
            <CleanupPagination
              label="Messages"
              page={page}
              hasMore={more}
              buttonTexts={['Previous messages', 'More messages']}
              disabled={messages.isPreviousData}
              onChange={setPage}
            />
          </div>
        )
      }
    </RecordOrStatus>
  )
}
