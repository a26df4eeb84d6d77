/*
 * Renders the message stored under one place as a notice, or nothing if there is none. Dismissing
 * the notice passes null for that place to `say`, and only errors offer a retry.
 */
import { Notice } from '../../../kit/ui/index.ts'
import type { BusinessState } from './useBusiness.ts'

interface ToldProps {
  state: Pick<BusinessState, 'messages' | 'say'>
  place: string
  onRetry?: (() => void) | undefined
}

/** What came of the last press in this place. */
export function Told({ state, place, onRetry }: ToldProps) {
  const message = state.messages[place]
  if (!message) return null
  return (
    <Notice
      tone={message.isError ? 'error' : 'info'}
      dismissLabel="Dismiss notice"
      onDismiss={() => state.say(place, null)}
      onRetry={message.isError ? onRetry : undefined}
    >
      {message.text}
    </Notice>
  )
}
