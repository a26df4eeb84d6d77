import { useState } from 'react'
import { bringIntoView, Notice } from '../../../kit/ui/index.ts'
import type { BusinessState } from './useBusiness.ts'

interface ResultMessageProps {
  state: Pick<BusinessState, 'messages' | 'setMessage'>
  place: string
  onRetry?: (() => void) | undefined
  /** The press may be far below: a failure comes into view. */
  isFar?: boolean
  /** What works takes its button away, and has the focus then. */
  takesFocus?: boolean
}

/** From the button beside it, and from nobody who has gone on. */
function takeFocus(message: HTMLElement | null) {
  if (message?.parentElement?.contains(document.activeElement))
    message.focus({ preventScroll: true })
}

/** What came of the last press in this place. */
export function ResultMessage({ state, place, onRetry, isFar, takesFocus }: ResultMessageProps) {
  const message = state.messages[place]
  // What was told before the user came here leads nobody away.
  const [known] = useState(message)
  if (!message) return null
  const isFound = message.isError ? isFar : takesFocus
  const find = message.isError ? bringIntoView : takeFocus
  return (
    <Notice
      ref={isFound && message !== known ? find : undefined}
      {...(takesFocus && { tabIndex: -1, 'aria-label': message.text })}
      tone={message.isError ? 'error' : 'info'}
      dismissLabel="Dismiss notice"
      onDismiss={() => state.setMessage(place, null)}
      onRetry={message.isError ? onRetry : undefined}
    >
      {message.text}
    </Notice>
  )
}
