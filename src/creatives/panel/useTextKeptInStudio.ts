import { useState } from 'react'
import { useStore } from '../../kit/data/index.ts'
import type { KeptText } from './createStudioCore.ts'
import { useStudioCore } from './useStudio.ts'

/**
 * Like `useState` for the text of a field, but the text is restored when the user leaves the tab
 * and comes back. Closing the panel discards it.
 */
export function useTextKeptInStudio(
  name: KeptText,
): [text: string, change: (text: string) => void] {
  const core = useStudioCore()
  const [text, setText] = useState(() => core.readKeptText(name))
  // If the user leaves and reopens the tab while the text is being sent, the previous instance of the
  // component clears only the stored text, not the state of this one. The field then has to be empty.
  const isKept = useStore(core, ({ keptTextNames }) => keptTextNames.includes(name))
  const changeAndStoreText = (newText: string) => {
    setText(newText)
    core.storeKeptText(name, newText)
  }
  return [isKept ? text : '', changeAndStoreText]
}
