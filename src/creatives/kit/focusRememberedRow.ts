import { useEffect, useLayoutEffect, type RefObject } from 'react'
import { createFinderForReplacedControl, isFocusLostOrOnFallback } from '../../kit/ui/index.ts'

/** Finds the row or card of the item that the user has opened, to return the focus to it later. */
let findRow: (() => HTMLElement | undefined) | null = null

/**
 * Remembers the focused row, so that the focus can return to it later. Call this when a row is
 * clicked, before its list is hidden.
 */
export function rememberFocusedRow(): void {
  const { activeElement } = document
  if (activeElement instanceof HTMLElement) findRow = createFinderForReplacedControl(activeElement)
}

/**
 * Moves the focus to a view that was opened from a row, so that screen readers announce its name.
 * Call it in the view itself, because its code may still have to load when the row is clicked.
 */
export function useFocusViewOpenedFromRow(container: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    if (findRow && isFocusLostOrOnFallback()) container.current?.focus({ preventScroll: true })
  }, [container])
}

/**
 * Returns the focus to the row that the user has opened. Call this when a view closes that is
 * displayed next to its list.
 */
export function focusRememberedRow(): void {
  findRow?.()?.focus()
  findRow = null
}

/**
 * For lists that are hidden while an item is open. Returns the focus to the item's row when the
 * list is displayed again.
 */
export function useReturnFocusToRememberedRow(isListReady = true): void {
  useLayoutEffect(() => {
    if (!isListReady) return
    if (isFocusLostOrOnFallback()) focusRememberedRow()
    findRow = null
  }, [isListReady])
}
