import { useState } from 'react'
import { useStore } from '../../kit/data/index.ts'
import type { KeptText } from './createStudio.ts'
import { useStudioCore } from './useStudio.ts'

/** State of a text field. The text is restored when the user comes back, until "×" discards it. */
export function useKeptText(name: KeptText): [text: string, change: (text: string) => void] {
  const core = useStudioCore()
  const [text, setText] = useState(() => core.readText(name))
  // If this text is sent and the user leaves and reopens the tab in the meantime, the previous
  // instance only clears the stored text. Clear the field here, too.
  const isKept = useStore(core, ({ keptTextNames }) => keptTextNames.includes(name))
  const change = (next: string) => {
    setText(next)
    core.storeText(name, next)
  }
  return [isKept ? text : '', change]
}
