import { lazyComponent } from '../../../kit/ui/index.ts'
import { useIsPhoneWidth } from '../../phoneWidth.ts'
import { useChatState } from '../../useChatState.tsx'

/**
 * The views for voice input and output. Their code is loaded together with the conversation, so
 * that they can appear right after the first click.
 */
const PhoneSurface = lazyComponent(
  () => import('./PhoneSurface.tsx'),
  () => null,
)
const WideBar = lazyComponent(
  () => import('./VoiceBar.tsx'),
  () => null,
)

/** On phones, displays the full-screen view for voice input and output above the conversation. */
export function PhoneVoiceScreen() {
  const view = useChatState((state) => state.view)
  const hasProject = useChatState((state) => state.project !== null)
  if (!useIsPhoneWidth()) return null
  return view === 'chat' || (view === 'project' && hasProject) ? <PhoneSurface /> : null
}

/**
 * On wide screens, displays the status of a spoken answer as a bar between the messages and the
 * composer.
 */
export const VoiceBar = () => (useIsPhoneWidth() ? null : <WideBar />)
