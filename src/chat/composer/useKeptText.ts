import { useEffect } from 'react'
import { guardPage } from '../../kit/context/index.ts'
import { keptText } from '../../lib/keptText.ts'
import { useVoiceStore } from '../voice/useVoice.ts'
import { allText } from './state/text.ts'
import { useComposerStore } from './useComposer.ts'

const typedText = keptText('quorvin_typed_text')

/** What is being written outlives the page: on phones, a tap on a notification loads it anew. */
export function useKeptText(): void {
  const composer = useComposerStore()
  const voice = useVoiceStore()
  useEffect(() => {
    composer.onTypedChange(typedText.take() ?? '')
    const keep = () => typedText.keep(allText(composer.getState()))
    window.addEventListener('pagehide', keep)
    return () => window.removeEventListener('pagehide', keep)
  }, [composer])
  // Files and what is being said can't be kept.
  useEffect(
    () =>
      guardPage(() => {
        const { files, stashedFiles } = composer.getState()
        const all = [...files, ...(stashedFiles?.files ?? [])]
        return all.length > 0 || voice.getState().input !== 'idle'
      }),
    [composer, voice],
  )
}
