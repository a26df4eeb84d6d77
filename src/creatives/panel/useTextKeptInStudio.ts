import { useSyncExternalStore } from 'react'
import type { KeptText } from './createKeptTexts.ts'
import { useStudio } from './useStudio.ts'

/**
 * Like `useState` for the text of a field, but the text is restored when the user leaves the tab
 * and comes back. Closing the panel discards it.
 *
 * Call `clearSentText` after the text was sent. It keeps text that the user has typed since.
 */
export function useTextKeptInStudio(
  name: KeptText,
): [text: string, changeText: (text: string) => void, clearSentText: () => void] {
  const { keptTexts } = useStudio().core
  const readText = () => keptTexts.read(name)
  const text = useSyncExternalStore(keptTexts.subscribe, readText, readText)
  const changeText = (newText: string) => keptTexts.write(name, newText)
  const clearSentText = () => {
    if (readText() === text) changeText('')
  }
  return [text, changeText, clearSentText]
}
