import { useEffect, useRef, useState, type ComponentProps, type ReactNode } from 'react'
import { useAction } from '../../data/useAction.ts'
import { useLayer } from '../layers/useLayer.ts'
import { Button } from './Button.tsx'
import './confirm-in-place.css'

interface ConfirmInPlaceProps {
  /** "Delete this task?" */
  question: string
  /** What the answer does, as the button says it: "Delete". */
  confirm: string
  onConfirm: () => unknown
  /** The way back: "Keep this task". */
  keep?: string
  disabled?: boolean | undefined
  /** The first button: `(props) => <IconButton icon="delete" label="Delete" {...props} />`. */
  trigger: (props: Pick<ComponentProps<'button'>, 'onClick' | 'ref'>) => ReactNode
}

/** One question at a time: the next takes back the one before. */
let takeBack: (() => void) | null = null

/** A second press, in the place of the first, for what can't be undone. */
export function ConfirmInPlace(props: ConfirmInPlaceProps) {
  const { question, confirm, onConfirm, keep = 'Cancel', disabled, trigger } = props
  const [asking, setAsking] = useState(false)
  const { run, busy, error, clearError } = useAction()
  const box = useRef<HTMLSpanElement>(null)
  const returnsFocus = useRef(false)

  const ask = () => {
    takeBack?.()
    takeBack = () => {
      clearError()
      setAsking(false)
    }
    setAsking(true)
  }
  const cancel = () => {
    if (busy) return
    returnsFocus.current = true
    clearError()
    setAsking(false)
  }
  const accept = async () => {
    // No longer a question: whatever comes of it is to be seen here.
    takeBack = null
    if (!(await run('confirm', onConfirm))) return
    returnsFocus.current = box.current?.contains(document.activeElement) ?? false
    setAsking(false)
  }
  useLayer(asking, cancel)

  const [button, setButton] = useState<HTMLButtonElement | null>(null)
  useEffect(() => {
    if (returnsFocus.current) button?.focus()
    returnsFocus.current = false
  }, [button])

  if (!asking) return trigger({ onClick: ask, ref: setButton })
  return (
    <span ref={box} className="qv-confirm" role="group" aria-label={question}>
      <span role={error ? 'alert' : undefined}>{error ?? question}</span>
      <Button
        tone="danger"
        size="small"
        busy={busy}
        disabled={disabled}
        onClick={() => void accept()}
      >
        {confirm}
      </Button>
      {/* Under the pointer of someone who presses twice by mistake. */}
      <Button tone="quiet" size="small" autoFocus onClick={cancel}>
        {keep}
      </Button>
    </span>
  )
}
