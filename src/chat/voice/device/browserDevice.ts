import { playSound } from '../../../kit/ui/media/playSound.ts'
import { isPhoneWidth } from '../../phoneWidth.ts'
import type { VoiceDevice } from '../engine/contract.ts'
import { isMicrophoneDenied, openMicrophone } from './microphone.ts'
import { getMicrophoneHelp } from './microphoneHelp.ts'
import { unlockAudio } from './unlockAudio.ts'

export const browserDevice: VoiceDevice = {
  isPhoneWidth,
  isMicrophoneDenied,
  openMicrophone,
  getMicrophoneHelp,
  unlockAudio,
  play: playSound,
}
