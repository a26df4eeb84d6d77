import { useState } from 'react'

/**
 * Of several dialogs one is open at a time:
 *
 *     const [asked, ask, close] = useOpenDialog<'share' | 'delete'>()
 *
 * One whose work hangs can be left. What its late answer closes is that one alone, not the next.
 */
export function useOpenDialog<Dialog>() {
  const [open, show] = useState<Dialog | null>(null)
  const close = () => show((now) => (now === open ? null : now))
  return [open, show, close] as const
}
