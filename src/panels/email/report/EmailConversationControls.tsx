/*
 * Renders the status menu, the undo button and the correction button for one email, and sends each
 * choice through the same save path. A new status, an undo, a follow-up date or a correction
 * becomes a `Correction`, which `submitCorrection` saves before it hands the answer to
 * `onCorrected`. The displayed status comes from the `conversation` prop, so a saved change
 * appears once the parent passes in new data. `activeRow` decides which row is open below the
 * buttons, so the date form and the corrections exclude each other. The saves share one runner,
 * and with it one busy flag and one error.
 */
import { formatDate } from '../../../lib/time.ts'
import { useState } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'
import { AnimatedCollapse } from '../../../kit/motion/index.ts'
import {
  Button,
  SelectMenu,
  HelpTrigger,
  HintText,
  IconButton,
  ActionError,
  TextField,
  useIsPhone,
} from '../../../kit/ui/index.ts'
import {
  saveReportCorrection,
  type Correction,
  type CorrectionAnswer,
  type EmailReference,
} from './emailChanges.ts'
import type { EmailConversation } from './report.ts'
import { CONVERSATION_STATES, getEmailCorrectionOptions } from './reportTexts.ts'

/**
 * Disabled, so that the prompt itself can't be submitted as a correction.
 */
const NO_CORRECTION = { value: '', label: 'Choose correction…', disabled: true }

interface ConversationControlsProps {
  emailReference: EmailReference
  /**
   * Null hides the status menu and the undo button. The correction button depends on `canCorrect`
   * alone.
   */
  conversation: EmailConversation | null
  canCorrect: boolean
  isSearch: boolean
  /**
   * Called after a successful save only, with the id of the email and the server's answer.
   */
  onCorrected: (id: number, answer: CorrectionAnswer) => void
}

/**
 * Controls for changing the status of an email conversation, and for correcting mistakes that the
 * assistant made when it rated the email.
 */
export function EmailConversationControls(props: ConversationControlsProps) {
  const { emailReference, conversation, canCorrect, isSearch, onCorrected } = props
  const [activeRow, setActiveRow] = useState<'date' | 'correction' | null>(null)
  const [message, setMessage] = useState('')
  const { run, busy, error, clearError } = useActionRunner()
  const isPhone = useIsPhone()
  // This return has to stay below the hooks, because React needs the same hooks to run in each
  // render of the component.
  if (!conversation && !canCorrect) return null

  const submitCorrection = (correction: Correction) =>
    void run('save', async () => {
      // Removes the message of the previous save, so that it doesn't stand next to an error from
      // this one.
      setMessage('')
      // If this rejects, the steps below are skipped: the date form stays open with its input, and
      // the parent isn't told about a change.
      const answer = await saveReportCorrection(emailReference, correction)
      setMessage(answer.message)
      // Close the form for the date. The row with the corrections stays open and shows the message.
      setActiveRow((current) => (current === 'date' ? null : current))
      onCorrected(emailReference.emailId, answer)
    })
  // Sends the version of the displayed conversation with each status change. An undo takes this
  // path too, as the state "undo". For "follow_up", the date is merged into the same object, so
  // that status and date are saved in one request.
  const submitConversationAction = (state: string, extraFields?: { date: string }) => {
    if (conversation)
      submitCorrection({ kind: 'state', state, version: conversation.version, ...extraFields })
  }
  // A date input needs the form year-month-day, which is the first ten characters of an ISO
  // timestamp. The optional chaining covers a missing conversation only; `follow_up_at` itself has
  // to be a string.
  const followUpDay = conversation?.follow_up_at.slice(0, 10) ?? ''
  const followUpLabel = formatDate(followUpDay)
  // Ask for the date first. The status "Follow up" is saved together with it.
  const openFollowUpDateForm = () => setActiveRow('date')

  const resultMessage = message && (
    <HintText as="span" role="status">
      {message}
    </HintText>
  )
  // Shared by the icon button on phones and the text button elsewhere, so that both behave alike.
  const correctionButtonProps = {
    disabled: busy,
    'aria-expanded': activeRow === 'correction',
    // With the date form open, a click switches directly to the corrections. With the corrections
    // open, it closes the row.
    onClick: () => setActiveRow(activeRow === 'correction' ? null : 'correction'),
  }

  return (
    <>
      {conversation && (
        <>
          <SelectMenu
            label={`Conversation status for message ${emailReference.emailId}`}
            hideLabel
            className="qv-email-status"
            // While the user chooses the date, the menu already shows "Follow up".
            value={activeRow === 'date' ? 'follow_up' : conversation.state}
            busy={busy}
            onChange={(state) => {
              // Nothing is saved at this point. If the user cancels, the menu falls back to
              // `conversation.state`.
              if (state === 'follow_up') openFollowUpDateForm()
              else submitConversationAction(state)
            }}
            onReselect={(state) => {
              // Choosing the current status again also opens the form, so that the date of an
              // existing follow-up can be changed.
              if (state === 'follow_up') openFollowUpDateForm()
            }}
            options={CONVERSATION_STATES}
          />
          {followUpLabel && <HintText as="span">{followUpLabel}</HintText>}
          {conversation.can_undo && (
            <Button
              tone="quiet"
              size="small"
              disabled={busy}
              onClick={() => submitConversationAction('undo')}
            >
              Undo status
            </Button>
          )}
        </>
      )}
      {canCorrect &&
        (isPhone ? (
          <IconButton icon="edit" label="Correct this result" {...correctionButtonProps} />
        ) : (
          <Button tone="quiet" size="small" {...correctionButtonProps}>
            Correct this result
          </Button>
        ))}
      {activeRow === null && resultMessage}
      <AnimatedCollapse open={activeRow !== null} className="qv-email-row">
        {activeRow === 'date' && (
          <FollowUpDateForm
            initialDate={followUpDay}
            busy={busy}
            onSave={(date) => submitConversationAction('follow_up', { date })}
            onCancel={() => {
              setActiveRow(null)
              // The error is rendered outside the collapsing row, so it would stay visible after
              // the form has closed.
              clearError()
            }}
          />
        )}
        {activeRow === 'correction' && (
          <div className="qv-email-line">
            <SelectMenu
              label="Correct this result"
              hideLabel
              value=""
              busy={busy}
              onChange={(value) => submitCorrection({ kind: 'feedback', value })}
              options={[NO_CORRECTION, ...getEmailCorrectionOptions(isSearch)]}
            />
            <CorrectionHelp />
            {resultMessage}
          </div>
        )}
      </AnimatedCollapse>
      {error && (
        <div className="qv-email-row">
          <ActionError>{error}</ActionError>
        </div>
      )}
    </>
  )
}

interface FollowUpDateFormProps {
  initialDate: string
  busy: boolean
  onSave: (date: string) => void
  onCancel: () => void
}

function FollowUpDateForm({ initialDate, busy, onSave, onCancel }: FollowUpDateFormProps) {
  // `initialDate` only sets the first value. If the prop changes while the form is mounted, the
  // user's input is kept.
  const [date, setDate] = useState(initialDate)
  return (
    <form
      className="qv-email-line"
      onSubmit={(event) => {
        // Without this, the browser would submit the form itself and load a new page.
        event.preventDefault()
        // Repeats the conditions of the Save button, so that `onSave` gets neither an empty date
        // nor a second call during a save, however the submit was triggered.
        if (date && !busy) onSave(date)
      }}
    >
      <TextField
        label="Follow-up date"
        type="date"
        help="Saves the date only. You won’t get an alert."
        autoFocus
        value={date}
        onChange={setDate}
        disabled={busy}
      />
      <Button type="submit" tone="primary" busy={busy} disabled={!date}>
        Save
      </Button>
      <Button tone="quiet" disabled={busy} onClick={onCancel}>
        Cancel
      </Button>
    </form>
  )
}

const CorrectionHelp = () => (
  <HelpTrigger title="Status and corrections" label="About conversation status and corrections">
    <p>
      The status is based on verified conversation IDs and the messages Quorvin has seen. New
      replies update it the next time your mailbox is checked. Choosing Follow up only saves a date;
      it doesn’t send an email or set an alert.
    </p>
    <p>
      Corrections affect this result only. To set rules for future messages, use sender preferences.
    </p>
  </HelpTrigger>
)
