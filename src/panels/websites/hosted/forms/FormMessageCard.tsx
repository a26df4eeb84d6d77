/*
 * Shows a form message as an expandable row, with its moderation state and the actions for it. The
 * row holds the feedback text and its unsaved-work tracker, and hands both to the content, which
 * only exists while the message is open. Each button runs its work through the shared `action`
 * under a key made of the action's name and the message ID. The content reads progress and errors
 * back with the same keys.
 */
import { useState } from 'react'
import {
  useRunWithAlertAfterLeaving,
  useUnsavedWorkTracker,
  type Action,
  type Unsaved,
} from '../../../../kit/data/index.ts'
import {
  Badge,
  Button,
  DetailList,
  HintText,
  ActionError,
  Row,
  TextAreaField,
  Toolbar,
} from '../../../../kit/ui/index.ts'
import { titleCaseKey } from '../../../../lib/text.ts'
import { getSubmittedFormFields, type SiteMessage } from './messages.ts'

interface MessageProps {
  message: SiteMessage
  /**
   * The parent decides which messages are open; the card only reports clicks through `onOpen`.
   */
  isOpen: boolean
  onOpen: () => void
  /** Whether the site supports spam labels. Older sites have to be upgraded first. */
  canLabel: boolean
  action: Action
  /**
   * The reason is the feedback text, which is empty if the user hasn't entered any.
   */
  onLabel: (status: 'spam' | 'legitimate', reason: string) => Promise<void>
  /** Asks Quorvin to decide whether the message is spam. */
  onRequestQuorvinReview: () => Promise<void>
  onLead: () => Promise<void>
}

/** A visitor's message with its actions. */
export function FormMessageCard(props: MessageProps) {
  const { message, isOpen, onOpen } = props
  const { status, created_at, moderation } = message
  /**
   * The user's feedback on the message. It's stored here, so that it isn't lost when the message is
   * collapsed.
   */
  const [feedback, setFeedback] = useState('')
  // Tracked here and not in the content, because collapsing the message unmounts the content while
  // the text is still unsaved.
  const unsaved = useUnsavedWorkTracker(feedback)
  // A message without moderation has no tone and is labeled "Unreviewed". Empty parts of the note
  // are left out, so no separator remains next to them.
  return (
    <Row
      title={getMessageTitle(message)}
      note={[titleCaseKey(status), created_at].filter(Boolean).join(' · ')}
      endContent={
        <Badge tone={TONES[moderation?.status ?? '']}>
          {titleCaseKey(moderation?.status) || 'Unreviewed'}
        </Badge>
      }
      onOpen={onOpen}
      isExpandable
      below={
        isOpen && (
          <WebsiteFormMessageContent
            {...props}
            feedback={feedback}
            onFeedback={setFeedback}
            unsaved={unsaved}
          />
        )
      }
    />
  )
}

/**
 * Empty texts are skipped like missing ones. With an empty title, no label and the name "Contact",
 * the result is "Contact"; if all five are empty, ID 12 gives "Submission #12".
 */
const getMessageTitle = ({ id, title, label, name, summary }: SiteMessage) =>
  title || label || name || summary || `Submission #${id}`

/**
 * Any other status has no entry, so its badge gets an undefined tone.
 */
const TONES: Readonly<Record<string, 'warning' | 'success' | 'info'>> = {
  spam: 'warning',
  legitimate: 'success',
  lead: 'info',
}

interface OpenMessageProps extends MessageProps {
  feedback: string
  onFeedback: (text: string) => void
  unsaved: Unsaved
}

function WebsiteFormMessageContent(props: OpenMessageProps) {
  const {
    message,
    canLabel,
    action,
    feedback,
    onFeedback,
    unsaved,
    onLabel,
    onRequestQuorvinReview,
    onLead,
  } = props
  const { id, moderation, error_message } = message
  // This depends on the moderation status, not on the message's own `status`. It decides between
  // the hint to choose Not spam and the lead button.
  const isLegitimate = moderation?.status === 'lead' || moderation?.status === 'legitimate'
  // The service sends revisions as numbers or as text.
  const hasRevision =
    moderation !== null &&
    moderation.revision !== null &&
    Number.isInteger(Number(moderation.revision))
  const runWithAlertAfterLeaving = useRunWithAlertAfterLeaving()
  // The name must be listed in `ACTION_NAMES`; otherwise the feedback field stays editable during
  // the work and its error isn't displayed. All buttons are disabled while `action` is busy, but
  // only the one whose key is running appears busy.
  const getMessageActionButtonProps = (name: string, work: () => Promise<void>) => ({
    size: 'small' as const,
    busy: action.isBusy(`${name} ${id}`),
    disabled: action.busy,
    onClick: () =>
      void action.run(`${name} ${id}`, () =>
        runWithAlertAfterLeaving(getMessageTitle(message), work),
      ),
  })
  // The feedback is cleared only after the save has succeeded, so a rejected save leaves the text
  // for another attempt. The field is read-only in the meantime, so clearing it can't discard
  // newer input.
  const markMessageAs = async (status: 'spam' | 'legitimate') => {
    await unsaved.trackSave(() => onLabel(status, feedback))
    onFeedback('')
  }
  const isPending = ACTION_NAMES.some((name) => action.isBusy(`${name} ${id}`))
  // If several actions have failed, the first one in the order of `ACTION_NAMES` is displayed, not
  // the latest.
  const error = ACTION_NAMES.map((name) => action.getError(`${name} ${id}`)).find(Boolean)
  // The controls need both `canLabel` and a whole-number revision: 7 and "7" qualify, null and
  // "abc" lead to the hint at the end. The review button disappears once `human_label` is set.
  return (
    <div className="qv-site-message">
      <DetailList details={getSubmittedFormFields(message)} />
      {error_message && <HintText>{error_message}</HintText>}
      {moderation?.reason && (
        <HintText>
          {titleCaseKey(moderation.status) || 'Unreviewed'} · {moderation.reason}
        </HintText>
      )}
      {canLabel && hasRevision ? (
        <>
          <TextAreaField
            label="Review feedback (optional)"
            rows={2}
            maxLength={1000}
            value={feedback}
            readOnly={isPending}
            onChange={onFeedback}
          />
          {!isLegitimate && (
            <HintText>Choose Not spam before adding this message to Lead Tracker.</HintText>
          )}
          <Toolbar>
            <Button {...getMessageActionButtonProps('spam', () => markMessageAs('spam'))}>
              Mark as spam
            </Button>
            <Button
              {...getMessageActionButtonProps('legitimate', () => markMessageAs('legitimate'))}
            >
              Not spam
            </Button>
            {!moderation.human_label && (
              <Button {...getMessageActionButtonProps('review', onRequestQuorvinReview)}>
                Review with QV
              </Button>
            )}
            {isLegitimate && (
              <Button {...getMessageActionButtonProps('lead', onLead)}>Add to Lead Tracker</Button>
            )}
          </Toolbar>
        </>
      ) : (
        <HintText>
          Review controls are unavailable because the site did not return its moderation state.
          Update the standalone site and refresh. You can also review messages in the site admin.
        </HintText>
      )}
      <ActionError>{error}</ActionError>
    </div>
  )
}

/**
 * These are the first parts of the action keys, such as "spam 12" for message 12, and must match
 * the names passed by the buttons.
 */
const ACTION_NAMES = ['spam', 'legitimate', 'review', 'lead']
