import { useEffect, useState } from 'react'

/**
 * Text that is shown for a moment, for example in a button after a click: `flash('Copied')`. For
 * messages outside of the button, use `useToast`.
 */
export function useFlashMessage(
  showMs = 4000,
): [text: string | null, flash: (text: string) => void] {
  const [shown, setShown] = useState<{ text: string } | null>(null)
  useEffect(() => {
    if (!shown) return
    const timer = setTimeout(() => setShown(null), showMs)
    return () => clearTimeout(timer)
  }, [shown, showMs])
  return [shown?.text ?? null, (text) => setShown({ text })]
}
