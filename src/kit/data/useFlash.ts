import { useEffect, useState } from 'react'

/** A short notice that goes by itself: `const [notice, flash] = useFlash()`, then `flash('Saved')`. */
export function useFlash(showMs = 4000): [text: string | null, flash: (text: string) => void] {
  const [shown, setShown] = useState<{ text: string } | null>(null)
  useEffect(() => {
    if (!shown) return
    const timer = setTimeout(() => setShown(null), showMs)
    return () => clearTimeout(timer)
  }, [shown, showMs])
  return [shown?.text ?? null, (text) => setShown({ text })]
}
