import { useNewestInstance } from '../items/useNewestInstance.ts'
import { useKeptText } from '../panel/useKeptText.ts'
import { useStudioCore } from '../panel/useStudio.ts'
import { getChangesKey } from './mockups.ts'

/**
 * The text in which the user describes what to change about a mockup. It is restored when they come
 * back.
 */
export function useChangeInstructions(id: number) {
  const core = useStudioCore()
  const getNewestCore = useNewestInstance(`studio ${core.scope}`, core)
  const name = getChangesKey(id)
  const [text, setText] = useKeptText(name)
  /** Clears the text after it was sent, unless the user has changed it since. */
  const clearSentText = () => {
    if (core.readText(name) !== text) return
    setText('')
    // Generating a mockup takes minutes. If the studio was reopened in the meantime, clear the text
    // there, too.
    getNewestCore().storeText(name, '')
  }
  return { text, setText, clearSentText }
}
