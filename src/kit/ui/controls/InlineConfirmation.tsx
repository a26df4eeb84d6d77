import {
  useEffect,
  useEffectEvent,
  useRef,
  useState,
  type KeyboardEvent,
  type ReactNode,
} from 'react'
import { useActionRunner } from '../../data/useActionRunner.ts'
import { useEscapeHandler } from '../layers/useEscapeHandler.ts'
import { Button } from './Button.tsx'
import './confirm-in-place.css'

interface QuestionProps {
  /** The question to ask, such as "Delete this task?". */
  question: string
  /** Label of the button that confirms: "Delete". */
  confirmLabel: string
  onConfirm: () => unknown
  /**
   * A second button that confirms, with its own action: "Entire series" next to "This occurrence".
   */
  alternative?: { label: string; onConfirm: () => unknown } | undefined
  /** Label of the button that cancels: "Keep this task". */
  cancelLabel?: string
  disabled?: boolean | undefined
  /** Name of the record, for the error message if the user has left before the action fails. */
  recordName?: string
  /**
   * Whether `onConfirm` and the `alternative` both remove the record from its list: see
   * `hidesRow` of `Button`.
   */
  hidesRow?: boolean
}

interface InlineConfirmationProps extends QuestionProps {
  /** Called when the question appears and disappears. */
  onOpenChange?: (isOpen: boolean) => void
  /**
   * The button that opens the question:
   * `(props) => <IconButton icon="delete" label="Delete" {...props} />`.
   */
  trigger: (props: {
    onClick: () => void
    ref: (button: HTMLButtonElement | null) => void
  }) => ReactNode
}

/**
 * Closes the question that was opened last, because only one can be open on the page at a time.
 * Does nothing once the question's action has started.
 */
let closeOpenQuestion = () => {}

/** Replaces a button with a question, for actions that can't be undone. */
export function InlineConfirmation({
  trigger,
  onOpenChange,
  ...question
}: InlineConfirmationProps) {
  const [isAsking, setAsking] = useState(false)
  const triggerFocus = useTriggerFocus()

  const notifyOpenChange = useEffectEvent((isOpen: boolean) => onOpenChange?.(isOpen))
  useEffect(() => {
    if (!isAsking) return undefined
    notifyOpenChange(true)
    return () => notifyOpenChange(false)
  }, [isAsking])

  const closeQuestion = () => setAsking(false)
  const openQuestion = () => {
    closeOpenQuestion()
    closeOpenQuestion = closeQuestion
    setAsking(true)
  }
  if (!isAsking) return trigger({ onClick: openQuestion, ref: triggerFocus.ref })
  return (
    <Question
      {...question}
      onClose={closeQuestion}
      onCloseAndFocusTrigger={() => {
        triggerFocus.restoreWhenMounted()
        closeQuestion()
      }}
    />
  )
}

interface OpenQuestionProps extends QuestionProps {
  onClose: () => void
  /** Called instead of `onClose` if the user has canceled, or if the question has the focus. */
  onCloseAndFocusTrigger: () => void
}

function Question({
  question,
  confirmLabel,
  onConfirm,
  alternative,
  cancelLabel = 'Cancel',
  disabled,
  recordName,
  hidesRow = false,
  onClose,
  onCloseAndFocusTrigger,
}: OpenQuestionProps) {
  const box = useRef<HTMLSpanElement>(null)
  const { run, busy, isBusy, getError, clearError } = useActionRunner()
  const answers = [{ label: confirmLabel, onConfirm }, ...(alternative ? [alternative] : [])]
  const error = answers.map(({ label }) => getError(label)).find(Boolean)

  const cancel = () => {
    if (!busy) onCloseAndFocusTrigger()
  }
  const runChosenAction = async (label: string, work: () => unknown) => {
    if (busy) return
    // Other questions must not close this one anymore, because it also displays the action's error.
    closeOpenQuestion = () => {}
    clearError()
    const wasSuccessful = await run(label, recordName, work)
    if (!wasSuccessful) return
    const isQuestionFocused = box.current?.contains(document.activeElement)
    if (isQuestionFocused) onCloseAndFocusTrigger()
    else onClose()
  }
  useEscapeHandler(true, cancel, box)

  return (
    <span ref={box} className="qv-confirm" role="group" aria-label={question}>
      <span role={error ? 'alert' : undefined}>{error ?? question}</span>
      {answers.map((answer) => (
        <Button
          key={answer.label}
          tone="danger"
          size="small"
          busy={isBusy(answer.label)}
          hidesRow={hidesRow}
          disabled={disabled}
          onClick={() => void runChosenAction(answer.label, answer.onConfirm)}
        >
          {answer.label}
        </Button>
      ))}
      {/* The "Cancel" button is last, so that an accidental double click hits it and deletes
          nothing. */}
      <Button
        tone="quiet"
        size="small"
        autoFocus
        onClick={cancel}
        onKeyDown={busy ? undefined : moveFocusToFirstAnswerOnTab}
      >
        {cancelLabel}
      </Button>
    </span>
  )
}

/**
 * Returns the focus to the button that has opened the question. The question replaces this button,
 * so the focus has to wait until it is mounted again.
 */
function useTriggerFocus() {
  const shouldRestoreFocus = useRef(false)
  const [button, setButton] = useState<HTMLButtonElement | null>(null)
  useEffect(() => {
    if (shouldRestoreFocus.current) button?.focus()
    shouldRestoreFocus.current = false
  }, [button])
  return {
    ref: setButton,
    restoreWhenMounted() {
      shouldRestoreFocus.current = true
    },
  }
}

/**
 * Moves the focus from the "Cancel" button to the first answer when Tab is pressed. "Cancel" is
 * focused first but is the last button, so Tab would otherwise leave the question.
 */
function moveFocusToFirstAnswerOnTab(event: KeyboardEvent<HTMLElement>) {
  const question = event.currentTarget.closest('.qv-confirm')
  const firstButton = question?.querySelector<HTMLElement>('button:enabled')
  if (event.key !== 'Tab' || event.shiftKey || firstButton === event.currentTarget) return
  event.preventDefault()
  firstButton?.focus()
}
