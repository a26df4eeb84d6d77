import { useEffect } from 'react'
import { warnBeforeUnload } from '../../kit/context/index.ts'
import { keptText } from '../../lib/keptText.ts'
import { useVoiceStore } from '../voice/useVoice.ts'
import { allText } from './state/text.ts'
import { useComposerStore } from './useComposer.ts'

const typedText = keptText('quorvin_typed_text')

/**
 * Saves the draft when the page closes. On phones, tapping a notification reloads the page, and the
 * browser may discard a hidden page without firing an event.
 */
export function useKeptText(): void {
  const composer = useComposerStore()
  const voice = useVoiceStore()
  useEffect(() => {
    const keep = () => typedText.keep(allText(composer.getState()))
    // An addition may be delivered while the page is hidden. Save again, so that its text isn't
    // restored.
    const stopFollowing = composer.subscribe(() => {
      if (document.hidden) keep()
    })
    const onVisibility = () => (document.hidden ? keep() : typedText.keep(''))
    composer.onTypedChange(typedText.take() ?? '')
    window.addEventListener('pagehide', keep)
    document.addEventListener('visibilitychange', onVisibility)
    return () => {
      stopFollowing()
      window.removeEventListener('pagehide', keep)
      document.removeEventListener('visibilitychange', onVisibility)
    }
  }, [composer])
  // Attached files and speech input can't be saved, so warn before the page closes.
  useEffect(
    () =>
      warnBeforeUnload(() => {
        const { files, stashedFiles } = composer.getState()
        const all = [...files, ...(stashedFiles?.files ?? [])]
        return all.length > 0 || voice.getState().input !== 'idle'
      }),
    [composer, voice],
  )
}
