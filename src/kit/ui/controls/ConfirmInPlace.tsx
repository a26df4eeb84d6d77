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
  /** The first button: `(props) => <IconButton icon="delete" label="Delete" {...props} />`. */
  trigger: (props: Pick<ComponentProps<'button'>, 'onClick' | 'ref'>) => ReactNode
}

/** A second press, in the place of the first, for what can't be undone. */
export function ConfirmInPlace({ question, confirm, onConfirm, trigger }: ConfirmInPlaceProps) {
  const [asking, setAsking] = useState(false)
  const { run, busy, error, clearError } = useAction()
  const returnsFocus = useRef(false)

  const cancel = () => {
    if (busy) return
    returnsFocus.current = true
    clearError()
    setAsking(false)
  }
  const accept = async () => {
    if (await run('confirm', onConfirm)) setAsking(false)
  }
  useLayer(asking, cancel)

  const [button, setButton] = useState<HTMLButtonElement | null>(null)
  useEffect(() => {
    if (returnsFocus.current) button?.focus()
    returnsFocus.current = false
  }, [button])

  if (!asking) return trigger({ onClick: () => setAsking(true), ref: setButton })
  return (
    <span className="qv-confirm" role="group" aria-label={question}>
      <span role={error ? 'alert' : undefined}>{error ?? question}</span>
      <Button tone="danger" size="small" busy={busy} onClick={() => void accept()}>
        {confirm}
      </Button>
      {/* Under the pointer of someone who presses twice by mistake. */}
      <Button tone="quiet" size="small" ref={focusAtOnce} onClick={cancel}>
        Cancel
      </Button>
    </span>
  )
}

const focusAtOnce = (button: HTMLButtonElement | null) => button?.focus()
