import { startTransition, useEffect, useEffectEvent, useState } from 'react'
import { useIsPrinting } from '../../../kit/ui/index.ts'
import { isCommand } from '../../../lib/keys.ts'

interface Rows {
  from: number
  to: number
}

/** So many more are drawn at a time, above and below: the page can be used meanwhile. */
const STEP = 10

/**
 * The rows to draw one below the other when more are wanted than those near the view: all of them on
 * paper, and for the browser's own search, which finds nothing else. `near` tells where to begin.
 */
export function useAllRows(count: number, near: () => Rows): Rows | null {
  const isPrinting = useIsPrinting()
  const [searched, setSearched] = useState<(Rows & { beyond: number }) | null>(null)
  const isWhole =
    searched && searched.from <= searched.beyond && searched.to + searched.beyond >= count - 1
  const search = useEffectEvent((event: KeyboardEvent) => {
    if (!searched && isCommand('f', event) && !event.defaultPrevented)
      startTransition(() => setSearched({ ...near(), beyond: STEP }))
  })
  useEffect(() => {
    const listen = (event: KeyboardEvent) => search(event)
    window.addEventListener('keydown', listen)
    return () => window.removeEventListener('keydown', listen)
  }, [])
  useEffect(() => {
    if (!searched || searched.beyond === Infinity) return
    // What comes later belongs to it, too.
    const beyond = isWhole ? Infinity : searched.beyond + STEP
    startTransition(() => setSearched({ ...searched, beyond }))
  }, [searched, isWhole])

  if (isPrinting) return { from: 0, to: count - 1 }
  return (
    searched && {
      from: Math.max(0, searched.from - searched.beyond),
      to: Math.min(count - 1, searched.to + searched.beyond),
    }
  )
}
