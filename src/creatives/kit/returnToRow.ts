import { useEffect, useLayoutEffect, type RefObject } from 'react'
import { findAgain, isFocusFree } from '../../kit/ui/index.ts'

/** Finds the row or card that has led to what is open. */
let findRow: (() => HTMLElement | undefined) | null = null

/** For a row that is being pressed, before its list makes room. */
export function rememberRow(): void {
  const { activeElement } = document
  if (activeElement instanceof HTMLElement) findRow = findAgain(activeElement)
}

/** For what a row opens, whose code may still have to load: whoever has pressed the row hears its name. */
export function useArrival(box: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    if (findRow && isFocusFree()) box.current?.focus({ preventScroll: true })
  }, [box])
}

/** For what stands beside its list, and closes. */
export function returnToRow(): void {
  findRow?.()?.focus()
  findRow = null
}

/** For the list: whoever comes back to it goes on at what they had opened there. */
export function useReturnToRow(isThere = true): void {
  useLayoutEffect(() => {
    if (!isThere) return
    if (isFocusFree()) returnToRow()
    findRow = null
  }, [isThere])
}
