import { useEffect, useEffectEvent } from 'react'
import { Button, Spinner } from '../../../kit/ui/index.ts'
import { startWaitingChime } from '../device/chime.ts'
import { VoiceBars } from './VoiceBars.tsx'
import './phone-surface.css'

interface VoiceResponseWaitingProps {
  onCancel: () => void
  /** Repeats a failed transcription. Undefined if there is none. */
  onRetry?: (() => void) | undefined
  /** Stops the answer. Undefined if there is no answer to stop. */
  onStop?: (() => void) | undefined
  status?: string
  notice?: string | null
  /** Whether the answer can't be spoken. `status` then contains the reason. */
  failed?: boolean
  /** When a progress message was last spoken. */
  lastSpokenStatusAt?: number
}

/** Displayed while waiting for a spoken answer. Plays a soft chime during silence. */
export function VoiceResponseWaiting({
  onCancel,
  onRetry,
  onStop,
  status = 'Preparing voice response…',
  notice,
  failed = false,
  lastSpokenStatusAt = 0,
}: VoiceResponseWaitingProps) {
  const getLastSpokenAt = useEffectEvent(() => lastSpokenStatusAt)
  useEffect(() => (failed ? undefined : startWaitingChime(() => getLastSpokenAt())), [failed])
  return (
    <div className="qv-voice-waiting" role="status" aria-live="polite">
      {!failed && <VoiceBars heights={[32, 48, 64, 32, 48]} cycleMs={600} />}
      <p className="qv-voice-waiting-status">
        {!failed && <Spinner />}
        {status}
      </p>
      {notice && <p>{notice}</p>}
      {onRetry && (
        <Button tone="primary" onClick={onRetry}>
          Try again
        </Button>
      )}
      <Button tone={onRetry ? 'secondary' : 'primary'} data-qv-way-back="" onClick={onCancel}>
        Continue in text
      </Button>
      {onStop && <Button onClick={onStop}>Stop response</Button>}
    </div>
  )
}
