import { useState } from 'react'
import { useStore } from '../../kit/data/index.ts'
import type { KeptText } from './createStudio.ts'
import { useStudioCore } from './useStudio.ts'

/** A text that is restored when the user comes back, until "×" discards it. */
export function useKeptText(name: KeptText): [text: string, change: (text: string) => void] {
  const core = useStudioCore()
  const [text, setText] = useState(() => core.readText(name))
  // If the text was sent from a tab that has been closed since, it is cleared here, too.
  const isKept = useStore(core, ({ keptTextNames }) => keptTextNames.includes(name))
  const change = (next: string) => {
    setText(next)
    core.storeText(name, next)
  }
  return [isKept ? text : '', change]
}
