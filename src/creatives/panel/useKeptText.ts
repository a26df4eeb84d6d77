import { useState } from 'react'
import { useStore } from '../../kit/data/index.ts'
import type { KeptText } from './createStudio.ts'
import { useStudioCore } from './useStudio.ts'

/** A text that is found again as it was left, until "×" gives it up. */
export function useKeptText(name: KeptText): [text: string, change: (text: string) => void] {
  const core = useStudioCore()
  const [text, setText] = useState(() => core.readText(name))
  // What is sent from a tab that was left meanwhile is given up here too.
  const isKept = useStore(core, ({ typed }) => typed.includes(name))
  const change = (next: string) => {
    setText(next)
    core.storeText(name, next)
  }
  return [isKept ? text : '', change]
}
