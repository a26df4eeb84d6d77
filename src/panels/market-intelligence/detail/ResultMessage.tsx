import { useState } from 'react'
import { bringIntoView, Notice } from '../../../kit/ui/index.ts'
import type { BusinessState } from './useBusiness.ts'

interface ResultMessageProps {
  state: Pick<BusinessState, 'messages' | 'setMessage'>
  messageKey: string
  onRetry?: (() => void) | undefined
  /** The button may be far below the message, so errors scroll into view. */
  isFar?: boolean
  /** Success removes the button that was clicked, so the message takes the focus. */
  takesFocus?: boolean
}

/** Takes the focus from the button next to the message, but not if the user has moved on. */
function takeFocus(message: HTMLElement | null) {
  if (message?.parentElement?.contains(document.activeElement))
    message.focus({ preventScroll: true })
}

/** Displays the result of the last action in this place. */
export function ResultMessage({
  state,
  messageKey,
  onRetry,
  isFar,
  takesFocus,
}: ResultMessageProps) {
  const message = state.messages[messageKey]
  // A message from before this component was mounted doesn't move the focus or scroll.
  const [initialMessage] = useState(message)
  if (!message) return null
  const shouldReveal = message.isError ? isFar : takesFocus
  const reveal = message.isError ? bringIntoView : takeFocus
  return (
    <Notice
      ref={shouldReveal && message !== initialMessage ? reveal : undefined}
      {...(takesFocus && { tabIndex: -1, 'aria-label': message.text })}
      tone={message.isError ? 'error' : 'info'}
      dismissLabel="Dismiss notice"
      onDismiss={() => state.setMessage(messageKey, null)}
      onRetry={message.isError ? onRetry : undefined}
    >
      {message.text}
    </Notice>
  )
}
