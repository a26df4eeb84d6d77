import { startTransition, useEffect, useEffectEvent, useState } from 'react'
import { useIsPrinting } from '../../../kit/ui/index.ts'
import { isCommand } from '../../../lib/keys.ts'

interface Rows {
  from: number
  to: number
}

/** Number of rows that are added above and below at a time, so that the page stays responsive. */
const STEP = 10

/**
 * Returns the rows to render when those near the visible area aren't enough: all of them for
 * printing and for the browser's own search, which finds nothing else. `near` returns the rows to
 * start with.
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
    // Include messages that arrive later.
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
