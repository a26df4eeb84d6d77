import { useEffect, useState } from 'react'

/**
 * What a button says for a moment after it was pressed: `const [done, flash] = useFlash()`, then
 * `flash('Copied')`. News in a line of their own come from `useToast`.
 */
export function useFlash(showMs = 4000): [text: string | null, flash: (text: string) => void] {
  const [shown, setShown] = useState<{ text: string } | null>(null)
  useEffect(() => {
    if (!shown) return
    const timer = setTimeout(() => setShown(null), showMs)
    return () => clearTimeout(timer)
  }, [shown, showMs])
  return [shown?.text ?? null, (text) => setShown({ text })]
}
