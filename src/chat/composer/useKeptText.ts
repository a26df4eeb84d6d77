import { useEffect } from 'react'
import { keptText } from '../../lib/keptText.ts'
import { useComposerStore } from './useComposer.ts'

const typedText = keptText('quorvin_typed_text')

/** What is being written outlives the page: on phones, a tap on a notification loads it anew. */
export function useKeptText(): void {
  const composer = useComposerStore()
  useEffect(() => {
    composer.onTypedChange(typedText.take() ?? '')
    const keep = () => typedText.keep(composer.getState().text)
    window.addEventListener('pagehide', keep)
    return () => window.removeEventListener('pagehide', keep)
  }, [composer])
}
