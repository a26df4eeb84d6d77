import { useSyncExternalStore } from 'react'
import { flushSync } from 'react-dom'

let isPrinting = false
const followers = new Set<() => void>()

/** Whether the page is being printed: then all of a list has to be in it, however long. */
export const useIsPrinting = (): boolean => useSyncExternalStore(follow, () => isPrinting)

function follow(changed: () => void) {
  followers.add(changed)
  return () => void followers.delete(changed)
}

/** All is drawn when this returns: the browser waits for nothing else. */
export function setPrinting(next: boolean): void {
  isPrinting = next
  flushSync(() => {
    for (const changed of followers) changed()
  })
}
