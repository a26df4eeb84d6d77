import { useState } from 'react'
import { useStudioCore } from './useStudio.ts'

/** A text that is found again as it was left, until "×" gives it up. Its key stands in the `tab.ts`. */
export function useKeptText(key: string): [text: string, change: (text: string) => void] {
  const core = useStudioCore()
  const [text, setText] = useState(() => core.typedText(key))
  const change = (next: string) => {
    setText(next)
    core.keepText(key, next)
  }
  return [text, change]
}
