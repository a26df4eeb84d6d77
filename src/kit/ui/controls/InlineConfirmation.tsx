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

interface InlineConfirmationProps {
  /** The question to ask, such as "Delete this task?". */
  question: string
  /** Label of the button that confirms: "Delete". */
  confirmLabel: string
  onConfirm: () => unknown
  /**
   * A second button that confirms, with its own action: "Entire series" next to "This occurrence".
   */
  alternative?: { label: string; onConfirm: () => unknown } | undefined
  /** Called when the question appears and disappears. */
  onOpenChange?: (isOpen: boolean) => void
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
 * Closes the confirmation question that is currently displayed, if any. Only one can be open on the
 * page at a time.
 */
let closeOpenQuestion: (() => void) | null = null

/** Replaces a button with a question, for actions that can't be undone. */
export function InlineConfirmation(props: InlineConfirmationProps) {
  const {
    question,
    confirmLabel,
    onConfirm,
    alternative,
    cancelLabel = 'Cancel',
    recordName,
    disabled,
  } = props
  const { hidesRow = false } = props
  const [isAsking, setAsking] = useState(false)
  const { run, busy, isBusy, getError, clearError } = useActionRunner()
  const answers = [{ label: confirmLabel, onConfirm }, ...(alternative ? [alternative] : [])]
  const error = answers.map(({ label }) => getError(label)).find(Boolean)
  const box = useRef<HTMLSpanElement>(null)
  const shouldRestoreFocus = useRef(false)

  const openConfirmation = () => {
    closeOpenQuestion?.()
    closeOpenQuestion = () => {
      clearError()
      setAsking(false)
    }
    setAsking(true)
  }
  const cancelConfirmation = () => {
    if (busy) return
    shouldRestoreFocus.current = true
    clearError()
    setAsking(false)
  }
  const runChosenAction = async (label: string, work: () => unknown) => {
    if (busy) return
    // Opening another confirmation usually closes this one. Prevent that from now on, because an
    // error of the running action is displayed here.
    closeOpenQuestion = null
    clearError()
    if (!(await run(label, recordName, work))) return
    shouldRestoreFocus.current = box.current?.contains(document.activeElement) ?? false
    setAsking(false)
  }
  useEscapeHandler(isAsking, cancelConfirmation, box)
  /**
   * Moves the focus from the "Cancel" button to the first answer when Tab is pressed. "Cancel" is
   * focused first but is the last button, so Tab would otherwise leave the question.
   */
  const moveFocusToConfirmationOnTab = (event: KeyboardEvent) => {
    const answer = box.current?.querySelector<HTMLElement>('button:enabled')
    if (event.key !== 'Tab' || event.shiftKey || busy || answer === event.currentTarget) return
    event.preventDefault()
    answer?.focus()
  }

  const notifyOpenChange = useEffectEvent((isAsking: boolean) => props.onOpenChange?.(isAsking))
  useEffect(() => {
    if (!isAsking) return undefined
    notifyOpenChange(true)
    return () => notifyOpenChange(false)
  }, [isAsking])

  const [button, setButton] = useState<HTMLButtonElement | null>(null)
  useEffect(() => {
    if (shouldRestoreFocus.current) button?.focus()
    shouldRestoreFocus.current = false
  }, [button])

  if (!isAsking) return props.trigger({ onClick: openConfirmation, ref: setButton })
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
        onClick={cancelConfirmation}
        onKeyDown={moveFocusToConfirmationOnTab}
      >
        {cancelLabel}
      </Button>
    </span>
  )
}
