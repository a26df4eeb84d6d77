import { ChevronDown } from 'lucide-react'
import { useCopyToClipboard } from '../../kit/data/index.ts'
import { Button, IconButton, Menu, ActionError, Spinner } from '../../kit/ui/index.ts'
import type { ReviewState } from '../record/useDocumentReview.ts'
import './notices.css'

const KINDS = [
  {
    id: 'request_to_address_issues',
    label: 'Request to Address Issues',
    note: 'Ask the counterparty to fix flagged items before signing',
  },
  {
    id: 'counter_proposal',
    label: 'Counter-Proposal',
    note: 'Propose specific replacement language',
  },
  {
    id: 'request_for_clarification',
    label: 'Request for Clarification',
    note: 'Ask for clarity on ambiguous terms',
  },
  {
    id: 'notice_of_intent_to_negotiate',
    label: 'Notice of Intent to Negotiate',
    note: 'Formal notice prior to execution',
  },
]

/**
 * Lets the user choose a kind of notice, and drafts it as a letter to the other party of the
 * reviewed document.
 */
export function NoticeGenerator({ reviewState }: { reviewState: ReviewState }) {
  const { noticeAction, draftedNotice, generateNotice, clearNotice } = reviewState
  const { result, copy } = useCopyToClipboard()
  return (
    <>
      <ActionError onDismiss={noticeAction.clearError} dismissLabel="dismiss">
        {noticeAction.error}
      </ActionError>
      {noticeAction.busy && (
        <p role="status">
          <Spinner /> Drafting notice…
        </p>
      )}
      {draftedNotice && (
        <article className="qv-drafted-notice qv-shape-container">
          <header>
            <h4>{draftedNotice.title}</h4>
            <Button size="small" icon="clipboard" onClick={() => void copy(draftedNotice.body)}>
              {result === 'Copied' ? '✓ Copied' : (result ?? 'Copy')}
            </Button>
            <IconButton icon="close" label="Close" onClick={clearNotice} />
          </header>
          <p className="qv-letter">{draftedNotice.body}</p>
        </article>
      )}
      {!draftedNotice && !noticeAction.busy && (
        <Menu
          label="Notice type"
          align="start"
          trigger={(button) => (
            <Button {...button} size="small" icon="file" className="qv-notice-button">
              Generate Notice
              <ChevronDown aria-hidden="true" />
            </Button>
          )}
          items={KINDS.map((kind) => ({
            ...kind,
            onSelect: () => void generateNotice(kind.id),
          }))}
        />
      )}
    </>
  )
}
