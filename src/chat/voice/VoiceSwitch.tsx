import { Volume2, VolumeX } from 'lucide-react'
import { IconButton } from '../../kit/ui/index.ts'
import { isIosBrowser } from '../../lib/iosBrowser.ts'
import { usePhoneWidth } from '../phoneWidth.ts'
import { useVoice, useVoiceStore } from './useVoice.ts'
import './controls.css'

/** Lets answers be spoken, and ends what is being said. Browsers on iOS play nothing by themselves. */
export function VoiceSwitch() {
  const voice = useVoiceStore()
  const isOn = useVoice((state) => state.isOn)
  const isSpeaking = useVoice((state) => state.isSpeaking)
  const press = usePhoneWidth() ? 'tap' : 'click'
  if (isIosBrowser(navigator)) return null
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
