import { useEffect, type RefObject } from 'react'
import { useComposer } from './useComposer.ts'

/** Focuses the text field and selects text in it when the composer's `caret` requests it. */
export function useRequestedSelection(field: RefObject<HTMLTextAreaElement | null>): void {
  // Wrap `caret` in an array. `useStore` compares objects by their fields, so it would ignore a
  // second request to move the cursor to the same position, but it compares the items of an array
  // by identity.
  const [caret] = useComposer((state) => [state.caret])
  useEffect(() => {
    const { current: element } = field
    if (!caret || !element) return
    element.focus()
    const { start, end } = caret
    if (start !== undefined) element.setSelectionRange(start, end ?? start)
  }, [caret, field])
}
