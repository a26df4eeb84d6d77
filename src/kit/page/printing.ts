import { useSyncExternalStore } from 'react'
import { flushSync } from 'react-dom'

let isPrinting = false
const listeners = new Set<() => void>()

/** Whether the page is being printed. Long lists then have to render completely. */
export const useIsPrinting = (): boolean =>
  useSyncExternalStore(subscribeToPrinting, () => isPrinting)

function subscribeToPrinting(listener: () => void) {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

/**
 * Sets whether the page is being printed. Re-renders synchronously, because the browser doesn't
 * wait before printing.
 */
export function setIsPrinting(isNowPrinting: boolean): void {
  isPrinting = isNowPrinting
  flushSync(() => {
    for (const listener of listeners) listener()
  })
}
