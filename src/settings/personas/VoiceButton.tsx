/*
 * Draws the button and error message for a voice sample purely from the given state; playback is
 * up to the parent, which reacts to onToggle.
 */
import { Pause } from 'lucide-react'
import { Button, Spinner } from '../../kit/ui/index.ts'

/**
 * With null the button is idle. After 'failed' it also reads “Hear voice”, so users can try again
 * below the alert.
 */
export type VoiceState = 'loading' | 'playing' | 'failed' | null

interface VoiceButtonProps {
  state: VoiceState
  onToggle: () => void
}

/** Button that plays a sample of a persona's voice, or stops it. */
export const VoiceButton = ({ state, onToggle }: VoiceButtonProps) => (
  <>
    <Button
      size="small"
      icon={state === 'loading' ? <Spinner /> : state === 'playing' ? <Pause /> : 'play'}
      onClick={onToggle}
    >
      {state === 'loading' ? 'Loading…' : state === 'playing' ? 'Stop' : 'Hear voice'}
    </Button>
    {state === 'failed' && (
      <small role="alert" className="qv-persona-unheard">
        This voice can’t be played right now.
      </small>
    )}
  </>
)
