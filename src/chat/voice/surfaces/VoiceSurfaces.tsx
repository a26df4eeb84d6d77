import { useChat } from '../../useChat.tsx'
import { usePhoneWidth } from '../../phoneWidth.ts'
import { VoiceBar } from './VoiceBar.tsx'

/** What lies over the conversation while the user speaks and listens. */
export function VoiceSurfaces() {
  const view = useChat((state) => state.view)
  const isPhone = usePhoneWidth()
  return view === 'chat' && !isPhone ? <VoiceBar /> : null
}
