import { getLatestStudio } from '../panel/latestStudio.ts'
import { useTextKeptInStudio } from '../panel/useTextKeptInStudio.ts'
import { useStudio } from '../panel/useStudio.ts'
import { getMockupChangeKey } from './mockupWrites.ts'

/**
 * The text in which the user describes what to change about a mockup. It is restored when they come
 * back.
 */
export function useMockupChangeInstructions(designId: number) {
  const { core } = useStudio()
  const name = getMockupChangeKey(designId)
  const [text, setText] = useTextKeptInStudio(name)
  /** Clears the text after it was sent, unless the user has changed it since. */
  const clearSentText = () => {
    if (core.keptTexts.read(name) !== text) return
    setText('')
    // Generating a mockup takes minutes. If the studio was reopened in the meantime, clear the text
    // there, too.
    getLatestStudio(core).keptTexts.write(name, '')
  }
  return { text, setText, clearSentText }
}
