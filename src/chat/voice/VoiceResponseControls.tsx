import { Settings2, Volume2, VolumeX } from 'lucide-react'
import { isIosBrowser } from '../../lib/iosBrowser.ts'
import { useIsPhoneWidth } from '../phoneWidth.ts'
import { useChatHost } from '../useChatState.tsx'
import { useVoice, useVoiceStore } from './useVoice.ts'
import { VoiceControl } from './VoiceControl.tsx'

/**
 * Turns reading answers aloud on or off, and opens the voice settings. Not displayed in browsers on
 * iOS, because they don't play sounds automatically.
 */
export function VoiceResponseControls() {
  const host = useChatHost()
  const isOn = useVoice((state) => state.isOn)
  if (isIosBrowser(navigator)) return null
  return (
    <>
      {isOn && (
        <VoiceControl
          icon={<Settings2 aria-hidden />}
          label="Voice settings"
          onClick={() => host.showDialog({ name: 'voice_settings' })}
        />
      )}
      <VoiceResponseButton isOn={isOn} />
    </>
  )
}

function VoiceResponseButton({ isOn }: { isOn: boolean }) {
  const voice = useVoiceStore()
  const isSpeaking = useVoice((state) => state.isSpeaking)
  const press = useIsPhoneWidth() ? 'tap' : 'click'
  const onLabel = isOn ? `Voice response ON - ${press} to disable` : 'Enable voice response'
  return (
    <VoiceControl
      icon={isOn || isSpeaking ? <Volume2 aria-hidden /> : <VolumeX aria-hidden />}
      label={isSpeaking ? 'Stop speaking' : onLabel}
      data-state={isSpeaking ? 'speaking' : isOn ? 'on' : 'off'}
      aria-pressed={isSpeaking ? undefined : isOn}
      onClick={() => (isSpeaking ? voice.stopSpeech() : voice.setVoiceResponse(!isOn))}
    />
  )
}
