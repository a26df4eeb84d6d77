/*
 * Renders one email of a report as a list item, with its details, the conversation controls and a
 * message body that expands. The parent owns the open state, the email data and the completed
 * sender actions, and receives changes through callbacks that take the email's id. The row builds
 * one `emailReference`, which the controls and the body both use to identify the email. It also
 * creates a tracker for unsaved input, provides it to the body through a context, and registers it
 * with the report.
 */
import { formatDateTime } from '../../../lib/time.ts'
import { ChevronRight, Paperclip } from 'lucide-react'
import { memo, useEffect } from 'react'
import {
  UnsavedInputContext,
  useUnsavedInputTracker,
  type UnsavedInputTracker,
} from '../../../kit/context/index.ts'
import { useHasEverBeenTrue } from '../../../kit/data/index.ts'
import { AnimatedCollapse } from '../../../kit/motion/index.ts'
import { UiIcon } from '../../../kit/icons/index.ts'
import { Badge, Button, HintText, NewTabLink } from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { EmailConversationControls } from './EmailConversationControls.tsx'
import { EmailBodyAndActions } from './EmailBodyAndActions.tsx'
import {
  reportFocusedEmailToAssistant,
  type CorrectionAnswer,
  type SenderAction,
} from './emailChanges.ts'
import type { ReviewedEmail } from './report.ts'
import { getSenderName } from './reportTexts.ts'

/**
 * The row is memoized, so callbacks, arrays and the email object should keep their identity
 * between renders of the report. A function created anew each time would make all rows render
 * again.
 */
export interface EmailRowProps {
  email: ReviewedEmail
  reviewUuid: string
  /** The account that received the email. */
  account: string
  threadId: number | null
  isSearch: boolean
  canAddLeads: boolean
  /** Whether the app is allowed to change emails in this mailbox. */
  canManage: boolean
  /**
   * Controlled by the parent. A click only calls `onToggle`, and the row expands when this prop
   * changes.
   */
  isOpen: boolean
  /**
   * Actions for the sender that the user has run since opening the report, for example
   * "always_show".
   */
  completedSenderActions: readonly SenderAction[]
  /** Tells the report whether this row has unsaved input. Returns a function that stops this. */
  trackRowInput: (id: number, tracker: UnsavedInputTracker) => () => void
  onToggle: (id: number) => void
  /**
   * This callback and `onChange` aren't called by the row itself. They reach the body with the
   * spread props, as do `canAddLeads` and `canManage`.
   */
  onSenderActionDone: (id: number, action: SenderAction) => void
  onChange: (id: number, change: Partial<ReviewedEmail>) => void
  onCorrected: (id: number, answer: CorrectionAnswer) => void
}

/** One email of a report, with its sender, subject, summary and actions. */
export const EmailRow = memo(function EmailRow(props: EmailRowProps) {
  const {
    email,
    reviewUuid,
    account,
    threadId,
    isSearch,
    isOpen,
    completedSenderActions,
    trackRowInput,
    onToggle,
    onCorrected,
  } = props
  // Without a `message_id`, the email can't be recognized in other reviews.
  const messageKey = JSON.stringify(
    email.message_id ? [account, email.message_id] : [reviewUuid, email.id],
  )
  // The key is a JSON array, so the border between its two parts stays clear and different pairs
  // can't run together into the same text. Account "A" with message id "m1" gives ["A","m1"],
  // whereas email 7 without a message id gives the review's UUID and 7. The reference is a new
  // object in each render, so effects that use it should depend on its fields instead of the
  // object.
  const emailReference = { reviewUuid, emailId: email.id, threadId, messageKey }
  // Once the row has been expanded, keep the message mounted, so that collapsing the row doesn't
  // lose unsaved input.
  const wasOpened = useHasEverBeenTrue(isOpen)
  // Each row has its own tracker, so that the report can tell which email has unsaved input.
  const inputTracker = useUnsavedInputTracker()
  // The function that `trackRowInput` returns serves as the cleanup, so the tracking ends when the
  // row unmounts or a dependency changes. `trackRowInput` has to be stable, or the row would be
  // unregistered and registered again after each render that passes a new one.
  useEffect(() => trackRowInput(email.id, inputTracker), [trackRowInput, inputTracker, email.id])
  // The number of attachments is shown only if the file list is known and not empty; 3 known files
  // give a count of 3. Otherwise the row just says "Has attachments". If `has_attachments` is
  // false, the whole part is left out, whatever `files` contains.
  const { files, has_attachments, known: isFileListKnown } = email.attachments

  return (
    <li className="qv-email-item" data-category={isSearch ? 'found' : email.category}>
      <div className="qv-email-sender">
        <strong>{getSenderName(email)}</strong>
        {email.is_unread && <Badge tone="info">Unread</Badge>}
        {email.is_priority_watch && <Badge tone="accent">Priority Watch</Badge>}
        {completedSenderActions.includes('always_show') && (
          <Badge tone="success">Always Show</Badge>
        )}
        {completedSenderActions.includes('always_skip') && <Badge>Always Skip</Badge>}
        <span className="qv-email-number" title="Email number for chat references">
          #{email.ordinal}
        </span>
      </div>
      <h4>{email.subject || '(no subject)'}</h4>
      <p>{email.summary || email.snippet || 'No summary available.'}</p>
      <HintText>
        {[email.from_email, formatDateTime(email.received_at)].filter(Boolean).join(' · ')}
        {email.priority_reason && <span> · Matched: {email.priority_reason}</span>}
        {has_attachments && (
          <>
            {' · '}
            <span className="qv-email-files">
              <Paperclip aria-hidden="true" />{' '}
              {isFileListKnown && files.length > 0
                ? formatCountWithNoun(files.length, 'attachment')
                : 'Has attachments'}{' '}
              · Not reviewed
            </span>
          </>
        )}
      </HintText>
      <div className="qv-email-line">
        <Button
          tone="quiet"
          size="small"
          icon={<ChevronRight className="qv-email-chevron" aria-hidden="true" />}
          aria-expanded={isOpen}
          onClick={() => {
            // `isOpen` still has its value from before the click, so the assistant is told about
            // the email when the row expands, but not when it collapses.
            if (!isOpen) reportFocusedEmailToAssistant(emailReference)
            onToggle(email.id)
          }}
        >
          {isOpen ? 'Hide message' : 'View message'}
        </Button>
        {email.message_url && (
          <NewTabLink
            className="qv-email-link"
            href={email.message_url}
            aria-label={email.message_link_label || 'Open message'}
          >
            <UiIcon name="external" />
            <span className="qv-new-label">{email.message_link_label || 'Open message'}</span>
          </NewTabLink>
        )}
        <EmailConversationControls
          emailReference={emailReference}
          conversation={email.conversation}
          canCorrect={email.corrections_available}
          isSearch={isSearch}
          onCorrected={onCorrected}
        />
      </div>
      <AnimatedCollapse open={isOpen} keepMounted>
        {wasOpened && (
          <div data-email-body={email.id} className="qv-email-body">
            <UnsavedInputContext value={inputTracker}>
              <EmailBodyAndActions {...props} emailReference={emailReference} />
            </UnsavedInputContext>
          </div>
        )}
      </AnimatedCollapse>
    </li>
  )
})
