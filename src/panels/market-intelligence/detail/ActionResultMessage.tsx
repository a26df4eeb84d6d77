import { useState } from 'react'
import { expandAncestorsAndScroll, Notice } from '../../../kit/ui/index.ts'
import type { BusinessMessageKey } from './businessActionStores.ts'
import type { BusinessActionRunner } from './useBusinessActionRunner.ts'

interface ResultMessageProps {
  runner: Pick<BusinessActionRunner, 'messages' | 'setMessage'>
  messageKey: BusinessMessageKey
  onRetry?: (() => void) | undefined
  /**
   * True if the clicked button may be far from the result message. Errors then scroll into view.
   */
  mayBeOutOfView?: boolean
  /**
   * True if the clicked button is removed after a success. The result message then takes the focus.
   */
  takesFocus?: boolean
}

/**
 * Moves the focus to a result message if the focused element is next to it. Otherwise, the user is
 * already working elsewhere, and the focus stays there.
 */
function moveNearbyFocusToMessage(message: HTMLElement | null) {
  if (message?.parentElement?.contains(document.activeElement))
    message.focus({ preventScroll: true })
}

/** Shows the result of an action on a business. */
export function ActionResultMessage({
  runner,
  messageKey,
  onRetry,
  mayBeOutOfView,
  takesFocus,
}: ResultMessageProps) {
  const message = runner.messages[messageKey]
  // Only new result messages scroll into view or take the focus, not those that already existed
  // when this component was mounted.
  const [initialMessage] = useState(message)
  if (!message) return null
  const getRefForNewMessage = () => {
    if (message === initialMessage) return undefined
    if (message.isError) return mayBeOutOfView ? expandAncestorsAndScroll : undefined
    return takesFocus ? moveNearbyFocusToMessage : undefined
  }
  return (
    <Notice
      ref={getRefForNewMessage()}
      {...(takesFocus && { tabIndex: -1, 'aria-label': message.text })}
      tone={message.isError ? 'error' : 'info'}
      dismissLabel="Dismiss notice"
      onDismiss={() => runner.setMessage(messageKey, null)}
      onRetry={message.isError ? onRetry : undefined}
    >
      {message.text}
    </Notice>
  )
}
