import { useState } from 'react'
import { useStore } from 'zustand'
import { useStudioCore } from './useStudio.ts'

/** A text that is found again as it was left, until "×" gives it up. Its key stands in the `tab.ts`. */
export function useKeptText(key: string): [text: string, change: (text: string) => void] {
  const core = useStudioCore()
  const [text, setText] = useState(() => core.typedText(key))
  // What is sent from a tab that was left meanwhile is given up here too.
  const isKept = useStore(core, ({ typed }) => typed.includes(key))
  const change = (next: string) => {
    setText(next)
    core.keepText(key, next)
  }
  return [isKept ? text : '', change]
}
