import { useSyncExternalStore } from 'react'
import { flushSync } from 'react-dom'

let isPrinting = false
const followers = new Set<() => void>()

/** Whether the page is being printed. Long lists then have to render completely. */
export const useIsPrinting = (): boolean => useSyncExternalStore(follow, () => isPrinting)

function follow(changed: () => void) {
  followers.add(changed)
  return () => void followers.delete(changed)
}

/** Renders synchronously, because the browser doesn't wait before printing. */
export function setPrinting(next: boolean): void {
  isPrinting = next
  flushSync(() => {
    for (const changed of followers) changed()
  })
}
