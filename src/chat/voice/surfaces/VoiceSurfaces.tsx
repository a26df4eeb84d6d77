import { lazyComponent } from '../../../kit/ui/index.ts'
import { usePhoneWidth } from '../../phoneWidth.ts'
import { useChat } from '../../useChat.tsx'

/** Loaded with the page, so that they can appear right after the first click. */
const PhoneSurface = lazyComponent(
  () => import('./PhoneSurface.tsx'),
  () => null,
)
const WideBar = lazyComponent(
  () => import('./VoiceBar.tsx'),
  () => null,
)

/** On phones, voice input and output cover the conversation. */
export function VoiceSurfaces() {
  const view = useChat((state) => state.view)
  const hasProject = useChat((state) => state.project !== null)
  if (!usePhoneWidth()) return null
  return view === 'chat' || (view === 'project' && hasProject) ? <PhoneSurface /> : null
}

/** On wide screens, a spoken answer only has a bar between the messages and the composer. */
export const VoiceBar = () => (usePhoneWidth() ? null : <WideBar />)
