import { Pause } from 'lucide-react'
import { Button, Spinner } from '../../kit/ui/index.ts'

export type VoiceState = 'loading' | 'playing' | 'failed' | null

interface VoiceButtonProps {
  state: VoiceState
  onPress: () => void
}

/** Plays a persona's introduction. Another click stops it. */
export const VoiceButton = ({ state, onPress }: VoiceButtonProps) => (
  <>
    <Button
      size="small"
      icon={state === 'loading' ? <Spinner /> : state === 'playing' ? <Pause /> : 'play'}
      onClick={onPress}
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
