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
  // The text may be cleared by an earlier instance of the component: it starts to send the text, the
  // user leaves and reopens the tab, and the request succeeds. That only clears the stored text and
  // not the state of this instance, so the field is empty whenever no text is stored.
  const isKept = useStore(core, ({ keptTextNames }) => keptTextNames.includes(name))
  const changeAndStoreText = (newText: string) => {
    setText(newText)
    core.storeKeptText(name, newText)
  }
  return [isKept ? text : '', changeAndStoreText]
}
