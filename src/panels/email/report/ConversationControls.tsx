/*
 * Shows the status of an email's conversation, a form for the follow-up date and a menu for
 * correcting the result. Status changes and corrections both go through one save function, which
 * sends them, shows the message from the answer and hands the answer to the parent. The displayed
 * status comes from the props, so it changes only when the parent passes an updated conversation.
 * A single state value says which extra row is open, so the date form and the correction menu
 * can't be open together.
 */
import { formatDay } from '../../../lib/time.ts'
import { useState } from 'react'
import { useAction } from '../../../kit/data/index.ts'
import { AnimatedCollapse } from '../../../kit/motion/index.ts'
import {
  Button,
  ChoiceMenu,
  HelpTrigger,
  Hint,
  IconButton,
  Refusal,
  TextField,
  useIsPhone,
} from '../../../kit/ui/index.ts'
import {
  CONVERSATION_STATES,
  correct,
  correctionsOf,
  type Correction,
  type CorrectionAnswer,
  type EmailConversation,
  type EmailPlace,
} from './report.ts'

/**
 * The correction menu's value is fixed to an empty string, so it returns to this entry after each
 * choice. Being disabled, the entry can't be sent as a correction.
 */
const NO_CORRECTION = { value: '', label: 'Choose correction…', disabled: true }

interface ConversationControlsProps {
  place: EmailPlace
  conversation: EmailConversation | null
  canCorrect: boolean
  isSearch: boolean
  onCorrected: (id: number, answer: CorrectionAnswer) => void
}

/** Status of the conversation, and corrections to the result of the review. */
export function ConversationControls(props: ConversationControlsProps) {
  const { place, conversation, canCorrect, isSearch, onCorrected } = props
  const [row, setRow] = useState<'date' | 'correction' | null>(null)
  const [date, setDate] = useState('')
  const [message, setMessage] = useState('')
  const { run, busy, error, clearError } = useAction()
  const phone = useIsPhone()
  // Without a conversation, only the correction button can be shown. This return has to stay below
  // the hooks, because React needs the same hooks to run in each render.
  if (!conversation && !canCorrect) return null

  // If the request fails, the steps after it are skipped: the open row and the entered date
  // remain, and the parent isn't told of a change.
  const save = (correction: Correction) =>
    void run('save', async () => {
      setMessage('')
      const answer = await correct(place, correction)
      setMessage(answer.message)
      // Closes only the date row. The correction row stays open because it shows the outcome
      // itself.
      setRow((shown) => (shown === 'date' ? null : shown))
      onCorrected(place.item, answer)
    })
  // Sends the version of the displayed conversation with each status change, including "undo".
  // Only a follow-up adds a date.
  const saveState = (state: string, more?: { date: string }) => {
    if (conversation) save({ kind: 'state', state, version: conversation.version, ...more })
  }
  // A date input takes its value as YYYY-MM-DD, so the time after the first ten characters is cut
  // off. Without a conversation, the field starts empty.
  const followUpDay = conversation?.follow_up_at.slice(0, 10) ?? ''
  const followUp = formatDay(followUpDay)
  // Saves a status at once, except for a follow-up, which first needs a date and therefore only
  // opens the form. Choosing it again while the form is open keeps the date typed so far.
  const choose = (state: string) => {
    if (state !== 'follow_up') return saveState(state)
    if (row !== 'date') setDate(followUpDay)
    setRow('date')
  }

  // Rendered beside the buttons while no row is open, or inside the correction row. An empty
  // message renders nothing.
  const outcome = message && (
    <Hint as="span" role="status">
      {message}
    </Hint>
  )
  // Shared by the icon button on phones and the text button elsewhere, so both toggle the same
  // row.
  const correction = {
    disabled: busy,
    'aria-expanded': row === 'correction',
    onClick: () => setRow(row === 'correction' ? null : 'correction'),
  }

  return (
    <>
      {conversation && (
        <>
          <ChoiceMenu
            label={`Conversation status for message ${place.item}`}
            hideLabel
            className="qv-email-status"
            value={row === 'date' ? 'follow_up' : conversation.state}
            busy={busy}
            onChange={choose}
            onAgain={(state) => state === 'follow_up' && choose(state)}
            options={CONVERSATION_STATES}
          />
          {followUp && <Hint as="span">{followUp}</Hint>}
          {conversation.can_undo && (
            <Button tone="quiet" size="small" disabled={busy} onClick={() => saveState('undo')}>
              Undo status
            </Button>
          )}
        </>
      )}
      {canCorrect &&
        (phone ? (
          <IconButton icon="edit" label="Correct this result" {...correction} />
        ) : (
          <Button tone="quiet" size="small" {...correction}>
            Correct this result
          </Button>
        ))}
      {row === null && outcome}
      <AnimatedCollapse open={row !== null} className="qv-email-row">
        {row === 'date' && (
          <form
            className="qv-email-line"
            onSubmit={(event) => {
              // Keeps the browser from submitting the form itself, which would reload the page.
              event.preventDefault()
              if (date && !busy) saveState('follow_up', { date })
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
            <Button
              tone="quiet"
              disabled={busy}
              onClick={() => {
                // Clearing the error removes the message of a failed save, which is displayed
                // outside this row. The date needs no reset, because choosing a follow-up fills it
                // in again.
                setRow(null)
                clearError()
              }}
            >
              Cancel
            </Button>
          </form>
        )}
        {row === 'correction' && (
          <div className="qv-email-line">
            <ChoiceMenu
              label="Correct this result"
              hideLabel
              value=""
              busy={busy}
              onChange={(value) => save({ kind: 'feedback', value })}
              options={[NO_CORRECTION, ...correctionsOf(isSearch)]}
            />
            <HelpTrigger
              title="Status and corrections"
              label="About conversation status and corrections"
            >
              <p>
                The status is based on verified conversation IDs and the messages Quorvin has seen.
                A new reply updates it the next time the mailbox is checked. Follow up saves a date;
                it doesn’t send an email or set an alert.
              </p>
              <p>
                Corrections affect this result only. To set rules for future messages, use sender
                preferences.
              </p>
            </HelpTrigger>
            {outcome}
          </div>
        )}
      </AnimatedCollapse>
      {error && (
        <div className="qv-email-row">
          <Refusal>{error}</Refusal>
        </div>
      )}
    </>
  )
}
