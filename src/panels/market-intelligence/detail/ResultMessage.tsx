import { useState } from 'react'
import { bringIntoView, Notice } from '../../../kit/ui/index.ts'
import type { BusinessState } from './useBusiness.ts'

interface ResultMessageProps {
  state: Pick<BusinessState, 'messages' | 'setMessage'>
  messageKey: string
  onRetry?: (() => void) | undefined
  /** True if the button may be far from the message. Errors then scroll into view. */
  isFar?: boolean
  /** True if a success removes the clicked button. The message then takes the focus. */
  takesFocus?: boolean
}

/**
 * Moves the focus to the message if the focused element is next to it. Otherwise, the user has
 * moved on, and the focus stays where it is.
 */
function focusMessage(message: HTMLElement | null) {
  if (message?.parentElement?.contains(document.activeElement))
    message.focus({ preventScroll: true })
}

/** Shows the message that is stored for `messageKey`, which is the result of an action. */
export function ResultMessage({
  state,
  messageKey,
  onRetry,
  isFar,
  takesFocus,
}: ResultMessageProps) {
  const message = state.messages[messageKey]
  // Only new messages scroll into view or take the focus, not those that were there before this
  // component was mounted.
  const [initialMessage] = useState(message)
  if (!message) return null
  const shouldReveal = message.isError ? isFar : takesFocus
  const reveal = message.isError ? bringIntoView : focusMessage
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
