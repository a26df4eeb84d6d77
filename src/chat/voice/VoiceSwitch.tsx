import { Settings2, Volume2, VolumeX } from 'lucide-react'
import { IconButton } from '../../kit/ui/index.ts'
import { isIosBrowser } from '../../lib/iosBrowser.ts'
import { usePhoneWidth } from '../phoneWidth.ts'
import { useChatHost } from '../useChat.tsx'
import { useVoice, useVoiceStore } from './useVoice.ts'
import './controls.css'

/** Whether answers are spoken, and by whom. Browsers on iOS play nothing by themselves. */
export function VoiceSwitch() {
  const host = useChatHost()
  const isOn = useVoice((state) => state.isOn)
  if (isIosBrowser(navigator)) return null
  return (
    <>
      {isOn && (
        <IconButton
          icon={<Settings2 aria-hidden />}
          label="Voice settings"
          className="qv-voice-control qv-shape-composer-control"
          onClick={() => host.show({ name: 'voice_settings' })}
        />
      )}
      <Switch isOn={isOn} />
    </>
  )
}

function Switch({ isOn }: { isOn: boolean }) {
  const voice = useVoiceStore()
  const isSpeaking = useVoice((state) => state.isSpeaking)
  const press = usePhoneWidth() ? 'tap' : 'click'
  const onLabel = isOn ? `Voice response ON - ${press} to disable` : 'Enable voice response'
  return (
    <IconButton
      icon={isOn || isSpeaking ? <Volume2 aria-hidden /> : <VolumeX aria-hidden />}
      label={isSpeaking ? 'Stop speaking' : onLabel}
      className="qv-voice-control qv-shape-composer-control"
      data-state={isSpeaking ? 'speaking' : isOn ? 'on' : 'off'}
      aria-pressed={isSpeaking ? undefined : isOn}
      onClick={() => (isSpeaking ? voice.stopSpeech() : voice.setVoiceResponse(!isOn))}
    />
  )
}
