/*
 * Displays the prompt and the draft held by the `suggestions` object, and passes edits, the
 * request for a draft and discarding back to it, so it keeps no state of its own. For content, the
 * user reviews the prompt, generates a draft from it and then inserts the draft. For instructions,
 * the prompt can be inserted directly. The inserted text is the one in the field, including the
 * user's edits.
 */
import { Button, Notice, TextAreaField, Toolbar } from '../../../kit/ui/index.ts'
import {
  isRequestLongEnough,
  MAX_LENGTH,
  type HelpedField,
  type Suggestion,
} from './suggestions.ts'
import type { PlanTextSuggestions } from './usePlanTextSuggestions.ts'

interface SuggestedTextsProps {
  field: HelpedField
  suggestions: PlanTextSuggestions
  /** Label of the field for the prompt. */
  promptLabel: string
  /** Label of the button that inserts the suggested text into the plan's form. */
  useLabel: string
  /**
   * Locks all fields and buttons here, including the one for discarding.
   */
  isBusy: boolean
  onUse: (text: string) => void
}

/**
 * Lets the user review the suggested prompt and, for the content of a plan, the draft that is written
 * from it. For custom instructions, the prompt itself is the suggested text.
 */
export function SuggestedPlanTexts(props: SuggestedTextsProps) {
  const { field, suggestions, promptLabel, useLabel, isBusy, onUse } = props
  const { action, prompt, draft, isStale } = suggestions
  // Decides when the buttons for using and discarding appear. With a prompt but no draft yet,
  // content has no suggested text, so neither button is displayed. Instructions get both as soon
  // as there is a prompt.
  const suggestedText = field === 'content' ? draft : prompt
  // A stale result stays readable, but can't be edited, inserted or turned into a draft. The
  // discard button checks only `isBusy`, so that the user can still remove such a result.
  const isDisabled = isBusy || isStale
  return (
    <>
      {isStale && (
        <Notice tone="error">
          Your plan fields have changed. Choose Suggest again before using this result.
        </Notice>
      )}
      {prompt && (
        <>
          <TextAreaField
            label={promptLabel}
            rows={5}
            value={prompt.text}
            onChange={suggestions.changePrompt}
            disabled={isDisabled}
            maxLength={MAX_LENGTH}
          />
          <PlanHelperNotes value={prompt} />
        </>
      )}
      {prompt && field === 'content' && (
        <Toolbar>
          <Button
            tone={draft ? 'secondary' : 'primary'}
            size="small"
            busy={action.isBusy('draft')}
            disabled={isDisabled || !isRequestLongEnough(prompt.text)}
            onClick={() => void suggestions.writeDraft()}
          >
            Generate plan draft
          </Button>
        </Toolbar>
      )}
      {draft && (
        <>
          <TextAreaField
            label="Review your plan draft"
            rows={12}
            value={draft.text}
            onChange={suggestions.changeDraft}
            disabled={isDisabled}
            maxLength={MAX_LENGTH}
          />
          <PlanHelperNotes value={draft} />
        </>
      )}
      {suggestedText && (
        <Toolbar>
          <Button
            tone="primary"
            size="small"
            disabled={isDisabled || suggestedText.text.trim() === ''}
            onClick={() => onUse(suggestedText.text)}
          >
            {useLabel}
          </Button>
          <Button size="small" disabled={isBusy} onClick={suggestions.clear}>
            Discard suggestion
          </Button>
        </Toolbar>
      )}
    </>
  )
}

/**
 * Used for both the prompt and the draft. Questions are emphasized in a notice because the user
 * should settle them before using the text. Renders nothing if both lists are empty.
 */
const PlanHelperNotes = ({ value: { questions, notes } }: { value: Suggestion }) => (
  <>
    {questions.length > 0 && (
      <Notice>
        <strong>Details to confirm</strong>
        <Lines lines={questions} />
      </Notice>
    )}
    {notes.length > 0 && <Lines lines={notes} />}
  </>
)

/**
 * The lines are plain strings without ids, so the text itself serves as the key.
 */
const Lines = ({ lines }: { lines: readonly string[] }) => (
  <ul>
    {lines.map((line) => (
      <li key={line}>{line}</li>
    ))}
  </ul>
)
