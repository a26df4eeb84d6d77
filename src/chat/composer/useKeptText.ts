import { useEffect } from 'react'
import { warnBeforeUnload } from '../../kit/context/index.ts'
import { keptText } from '../../lib/keptText.ts'
import { useVoiceStore } from '../voice/useVoice.ts'
import { allText } from './state/text.ts'
import { useComposerStore } from './useComposer.ts'

const typedText = keptText('quorvin_typed_text')

/**
 * What is being written outlives the page: on phones, a tap on a notification loads it anew. They may
 * also end a hidden page without a word.
 */
export function useKeptText(): void {
  const composer = useComposerStore()
  const voice = useVoiceStore()
  useEffect(() => {
    const keep = () => typedText.keep(allText(composer.getState()))
    // An addition may be taken while nobody looks: it must not come back.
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
  // Files and what is being said can't be kept.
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
