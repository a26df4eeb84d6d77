/*
 * Turns a short typed or dictated idea into a suggested text for one field of a plan's form, and
 * hands the accepted text to the form through `onUse`. Typing, dictating and starting with the
 * current text all go through `changeIdea`, which limits the length and drops suggestions that
 * belong to the previous idea. `usePlanTextSuggestions` holds the requests and their results, and
 * `SuggestedPlanTexts` displays them. One busy flag, combined from the form's save, running
 * requests and dictation, locks the idea field and the buttons that start something.
 */
import { Mic, Square } from 'lucide-react'
import { useId, useState } from 'react'
import { useClock, useUnsavedWorkTracker } from '../../../kit/data/index.ts'
import { AnimatedCollapse } from '../../../kit/motion/index.ts'
import {
  appendTranscribedText,
  Button,
  canRecordAudio,
  ActionError,
  TextAreaField,
  Toolbar,
  useDictation,
} from '../../../kit/ui/index.ts'
import { shortenText } from '../../../lib/text.ts'
import { SuggestedPlanTexts } from './SuggestedPlanTexts.tsx'
import { isRequestLongEnough, MAX_LENGTH } from './suggestions.ts'
import { usePlanTextSuggestions, type HelpedForm } from './usePlanTextSuggestions.ts'

/**
 * The inherited props are the form values that the suggestions depend on. `PlanHelper` passes them
 * to `usePlanTextSuggestions` as one object, so a prop added to `HelpedForm` gets there without a
 * change here.
 */
interface PlanHelperProps extends HelpedForm {
  /** Whether the plan's form is being saved. */
  disabled: boolean
  /** Replaces the text in the form field with the suggested one. */
  onUse: (text: string) => void
}

/**
 * Looked up by the helped field. The `use` labels differ because content ends with a draft written
 * from the prompt, while for instructions the prompt itself is inserted.
 */
const TEXTS = {
  content: {
    idea: 'What would you like to plan?',
    help: 'Describe your goal. Review the prompt, then generate a draft to use in Content.',
    example: 'A week of breakfast, lunch and dinner for four people…',
    suggest: 'Suggest prompt',
    review: 'Review your prompt',
    use: 'Use this draft',
    used: 'Draft added to Content. Review the form, then choose Create Plan to save it.',
  },
  instructions: {
    idea: 'What should Quorvin keep in mind?',
    help: 'Describe your preferences or rules. Quorvin will suggest clearer instructions for you to review.',
    example: 'Keep meals dairy-free, quick to cook and within my budget…',
    suggest: 'Suggest instructions',
    review: 'Review suggested instructions',
    use: 'Use these instructions',
    used: 'Suggestion added to Custom Instructions. Save the form to keep it.',
  },
}

/**
 * Lets the assistant suggest a long text for a plan, based on the user's short description. The
 * text isn't saved until the user saves the plan's form.
 */
export function PlanHelper({ disabled, onUse, ...helpedForm }: PlanHelperProps) {
  const { field, value } = helpedForm
  const texts = TEXTS[field]
  const bodyId = useId()
  const [isOpen, setOpen] = useState(false)
  const [idea, setIdea] = useState('')
  // Displayed outside the collapsible body, because inserting a text closes the body. It stays
  // until the idea changes or a prompt is requested.
  const [confirmation, setConfirmation] = useState<string | null>(null)
  const suggestions = usePlanTextSuggestions(helpedForm)
  const { action, prompt } = suggestions
  // The limit is applied here because the `maxLength` of a text area restricts typing, but not
  // text set by code. For example, a plan's content of 30,000 characters is accepted as context,
  // but as an idea it would exceed the 20,000 that `requestPlanTextSuggestion` allows.
  const changeIdea = (text: string) => {
    setIdea(shortenText(text, MAX_LENGTH))
    setConfirmation(null)
    suggestions.clear()
  }
  const dictation = useDictation({
    // Adds the transcript on a new line after the existing idea. The field is disabled during
    // dictation, so the user can't type anything in the meantime that this would have to preserve.
    onText: (transcript) => changeIdea(appendTranscribedText(idea, transcript, '\n')),
    fileName: 'plan-idea',
    messages: DICTATION_TEXTS,
  })
  // Dictation lasts beyond the recording: while the phase is "transcribing", a text is still to
  // come, so leaving would lose it.
  const isDictating = dictation.phase !== 'idle'
  // What the user has typed or is dictating for the assistant counts as unsaved input. This doesn't
  // apply while the plan's form is being saved, because the text isn't needed after that.
  useUnsavedWorkTracker(!disabled && (isDictating || idea.trim()))
  // Includes dictation because the transcript changes the idea, which clears the suggestions. The
  // button that stops the recording must not depend on this flag, otherwise the recording couldn't
  // be ended.
  const isBusy = disabled || action.busy || isDictating
  const status = getWritingHelperStatus(action.running, dictation.phase)
  // From here on, the text belongs to the plan's form. Emptying the idea also ends its
  // unsaved-input status. If this used `changeIdea` instead, the confirmation would still have to
  // be set afterwards, because `changeIdea` removes it.
  const insertSuggestedText = (text: string) => {
    onUse(text)
    setIdea('')
    suggestions.clear()
    setOpen(false)
    setConfirmation(texts.used)
  }
  return (
    <div className="qv-plan-helper">
      <Button
        tone="quiet"
        size="small"
        icon="sparkles"
        aria-expanded={isOpen}
        aria-controls={bodyId}
        disabled={isBusy}
        onClick={() => setOpen(!isOpen)}
      >
        Help me write this
      </Button>
      {confirmation && <p role="status">{confirmation}</p>}
      <AnimatedCollapse id={bodyId} open={isOpen} keepMounted>
        <div className="qv-plan-helper-body">
          <TextAreaField
            label={texts.idea}
            help={texts.help}
            placeholder={texts.example}
            value={idea}
            onChange={changeIdea}
            disabled={isBusy}
            maxLength={MAX_LENGTH}
          />
          <Toolbar>
            <Button
              tone={prompt ? 'secondary' : 'primary'}
              size="small"
              busy={action.isBusy('prompt')}
              disabled={isBusy || !isRequestLongEnough(idea)}
              onClick={() => {
                setConfirmation(null)
                void suggestions.suggestPrompt(idea)
              }}
            >
              {texts.suggest}
            </Button>
            {dictation.phase === 'recording' ? (
              <Button size="small" icon={<Square aria-hidden="true" />} onClick={dictation.stop}>
                Stop recording · <DictationTimer />
              </Button>
            ) : (
              canRecordAudio() && (
                <Button
                  size="small"
                  icon={<Mic aria-hidden="true" />}
                  aria-label="Speak your idea"
                  disabled={isBusy}
                  onClick={dictation.start}
                >
                  Speak
                </Button>
              )
            )}
            {value.trim() !== '' && (
              <Button size="small" disabled={isBusy} onClick={() => changeIdea(value)}>
                Start with current text
              </Button>
            )}
          </Toolbar>
          {!canRecordAudio() && (
            <p>Type your idea or use your keyboard’s microphone to dictate it.</p>
          )}
          {status && <p role="status">{status}</p>}
          <ActionError>{action.error ?? dictation.error}</ActionError>
          <SuggestedPlanTexts
            field={field}
            suggestions={suggestions}
            promptLabel={texts.review}
            useLabel={texts.use}
            isBusy={isBusy}
            onUse={insertSuggestedText}
          />
          <p>Nothing is saved or scheduled here. “Use” replaces only this field in your form.</p>
        </div>
      </AnimatedCollapse>
    </div>
  )
}

const DICTATION_TEXTS = {
  refused:
    'Microphone access is unavailable. Enable it for Quorvin, use keyboard dictation, or type your idea.',
  unusable: 'Recording is empty or too large. Try a shorter recording.',
  failed: 'Could not transcribe that recording. Try again or type your idea.',
  late: 'Transcription timed out. Try again or type your idea.',
  interrupted: 'Recording stopped unexpectedly. Try again or type your idea.',
}

/**
 * A running request takes precedence over the dictation phase. Returns undefined if there is
 * nothing to report, and then no status paragraph is rendered.
 */
function getWritingHelperStatus(
  runningActions: readonly string[],
  dictationPhase: string,
): string | undefined {
  if (runningActions.includes('prompt')) return 'Improving your request…'
  if (runningActions.includes('draft')) return 'Drafting your plan…'
  // Phases without an entry give undefined. "recording" has none because the stop button with its
  // timer already shows it.
  return { opening: 'Opening microphone…', transcribing: 'Turning your words into text…' }[
    dictationPhase
  ]
}

/**
 * A component of its own, so that the tick each second renders only this text again and not the
 * whole helper.
 */
function DictationTimer() {
  // It is mounted only during the recording phase, so each recording starts counting from zero.
  const [startTime] = useState(() => Date.now())
  // Counts full seconds: 2,900 ms after the start gives "2s". If the clock's time is slightly
  // before the start, such as -400 ms, rounding down gives -1, which is raised to "0s".
  return useClock(1000, (now) => `${Math.max(0, Math.floor((now - startTime) / 1000))}s`)
}
