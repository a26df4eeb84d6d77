import { useEffect, useLayoutEffect, type RefObject } from 'react'
import { createControlFinder, isFocusFree } from '../../kit/ui/index.ts'

/** Finds the row or card that the user opened. */
let findRow: (() => HTMLElement | undefined) | null = null

/** Call this when a row is clicked, before its list is hidden. */
export function rememberRow(): void {
  const { activeElement } = document
  if (activeElement instanceof HTMLElement) findRow = createControlFinder(activeElement)
}

/**
 * For the view that a row opens, whose code may still have to load. Moves the focus to the view, so
 * that screen readers announce its name.
 */
export function useFocusOnArrival(container: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    if (findRow && isFocusFree()) container.current?.focus({ preventScroll: true })
  }, [container])
}

/** For views that are displayed next to their list. Call it when they close. */
export function returnToRow(): void {
  findRow?.()?.focus()
  findRow = null
}

/** For lists: when the user comes back, focuses the row that they had opened. */
export function useReturnToRow(isListReady = true): void {
  useLayoutEffect(() => {
    if (!isListReady) return
    if (isFocusFree()) returnToRow()
    findRow = null
  }, [isListReady])
}
