import { lazyPiece } from '../../../kit/ui/index.ts'
import { usePhoneWidth } from '../../phoneWidth.ts'
import { useChat } from '../../useChat.tsx'

/** Loaded with the page that they lie over, so that they are there at the first press. */
const PhoneSurface = lazyPiece(
  () => import('./PhoneSurface.tsx'),
  () => null,
)
const VoiceBar = lazyPiece(
  () => import('./VoiceBar.tsx'),
  () => null,
)

/** What lies over the conversation while the user speaks and listens. */
export function VoiceSurfaces() {
  const view = useChat((state) => state.view)
  const hasProject = useChat((state) => state.project !== null)
  if (!usePhoneWidth()) return view === 'chat' ? <VoiceBar /> : null
  return view === 'chat' || (view === 'project' && hasProject) ? <PhoneSurface /> : null
}
