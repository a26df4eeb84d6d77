/*
 * Draws the form for requesting a second opinion: the review mode, the reviewers and the button
 * that sends the request. The form is controlled. It reads `choice` from its parent and reports a
 * change by passing a complete new object to `onChange`. The parent also runs the request and
 * returns its state as `isLoading` and `error`.
 */
import { Button, ActionError } from '../../../kit/ui/index.ts'
import { getSession } from '../../../lib/session.ts'
import { useChatStore } from '../../useChatState.tsx'
import { useModelRoster } from '../models/useModelRoster.ts'
import { MAX_REVIEWERS, getAvailableReviewerModels, toggleReviewer } from './reviewers.ts'

export interface Choice {
  /** IDs of the models that will review the answer, in the order of selection. */
  reviewers: readonly string[]
  includeContext: boolean
}

interface ReviewChoiceProps {
  choice: Choice
  /**
   * Receives the whole choice, not just the changed part. The handlers spread the old one first,
   * so a new mode keeps the selected reviewers and a new reviewer keeps the mode.
   */
  onChange: (choice: Choice) => void
  /** Whether the question seems to refer to earlier messages. */
  suggestsContext: boolean
  /**
   * Locks both fieldsets, so the choice can't change while the reviewers are working on it.
   */
  isLoading: boolean
  error: string | null
  /**
   * The button is disabled without a reviewer, so a click can't start a request with an empty
   * list.
   */
  onAsk: () => void
}

/**
 * The radio buttons compare includeContext with the current choice. The two entries have opposite
 * values, so exactly one of them is checked.
 */
const MODES = [
  { includeContext: false, name: 'Quick Check', says: 'Review this Q&A only' },
  { includeContext: true, name: 'Full Context', says: 'Include conversation history & files' },
]

/** Selects who reviews the answer, and how much of the conversation they see. */
export function ReviewerSelection(props: ReviewChoiceProps) {
  // The hint to use the full context appears only if the question suggests it and the quick mode
  // is selected. Accepting it changes the mode and thereby removes the hint.
  const { choice, onChange, suggestsContext, isLoading, error, onAsk } = props
  const { reviewers, includeContext } = choice
  const chat = useChatStore()
  // The list depends on the model selected in the chat as well as on the roster. At MAX_REVIEWERS,
  // only unchecked boxes are disabled, so the user can still remove a reviewer to make room for
  // another.
  const availableReviewers = getAvailableReviewerModels(useModelRoster(), chat.model.getSelected())
  return (
    <>
      <fieldset className="qv-second-opinion-modes" disabled={isLoading}>
        <legend>REVIEW MODE</legend>
        {MODES.map((mode) => (
          <label key={mode.name}>
            <input
              type="radio"
              name="qv-review-mode"
              checked={mode.includeContext === includeContext}
              onChange={() => onChange({ ...choice, includeContext: mode.includeContext })}
            />
            <span>
              {mode.name}
              <small>{mode.says}</small>
            </span>
          </label>
        ))}
        {includeContext && (
          <p>Reviewers will see: chat history, attached files, memories & thread info</p>
        )}
        {!includeContext && suggestsContext && (
          <p>
            This question may reference earlier conversation.{' '}
            <Button
              tone="quiet"
              size="small"
              onClick={() => onChange({ ...choice, includeContext: true })}
            >
              Use Full Context?
            </Button>
          </p>
        )}
      </fieldset>
      <fieldset className="qv-second-opinion-reviewers" disabled={isLoading}>
        <legend>SELECT REVIEWERS (up to 3)</legend>
        {availableReviewers.map(({ id, label, family }) => (
          <label key={id}>
            <input
              type="checkbox"
              checked={reviewers.includes(id)}
              disabled={reviewers.length >= MAX_REVIEWERS && !reviewers.includes(id)}
              onChange={() =>
                onChange({ ...choice, reviewers: toggleReviewer(reviewers, id, getSession().role) })
              }
            />
            <span>
              {label}
              <small>{family}</small>
            </span>
          </label>
        ))}
      </fieldset>
      <ActionError>{error}</ActionError>
      <Button
        tone="primary"
        icon="search"
        busy={isLoading}
        disabled={reviewers.length === 0}
        onClick={onAsk}
      >
        {isLoading
          ? 'Getting opinion...'
          : `Get Second Opinion${reviewers.length > 1 ? 's' : ''} (${reviewers.length})`}
      </Button>
    </>
  )
}
