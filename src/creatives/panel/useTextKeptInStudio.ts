import { useStore } from '../../kit/data/index.ts'
import type { KeptText } from './createKeptTexts.ts'
import { useStudioCore } from './useStudio.ts'

/**
 * Like `useState` for the text of a field, but the text is restored when the user leaves the tab
 * and comes back. Closing the panel discards it.
 */
export function useTextKeptInStudio(
  name: KeptText,
): [text: string, change: (text: string) => void] {
  const { keptTexts } = useStudioCore()
  const text = useStore(keptTexts, () => keptTexts.read(name))
  return [text, (newText) => keptTexts.write(name, newText)]
}
