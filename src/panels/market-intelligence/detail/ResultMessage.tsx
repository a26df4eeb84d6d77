import { useState } from 'react'
import { bringIntoView, Notice } from '../../../kit/ui/index.ts'
import type { BusinessState } from './useBusiness.ts'

interface ResultMessageProps {
  state: Pick<BusinessState, 'messages' | 'setMessage'>
  place: string
  onRetry?: (() => void) | undefined
  /** The press may be far below: a failure comes into view. */
  isFar?: boolean
}

/** What came of the last press in this place. */
export function ResultMessage({ state, place, onRetry, isFar = false }: ResultMessageProps) {
  const message = state.messages[place]
  // What was told before the user came here leads nobody away.
  const [known] = useState(message)
  if (!message) return null
  return (
    <Notice
      ref={isFar && message.isError && message !== known ? bringIntoView : undefined}
      tone={message.isError ? 'error' : 'info'}
      dismissLabel="Dismiss notice"
      onDismiss={() => state.setMessage(place, null)}
      onRetry={message.isError ? onRetry : undefined}
    >
      {message.text}
    </Notice>
  )
}
