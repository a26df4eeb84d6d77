import { useState } from 'react'
import { rememberFocusedRow } from './focusRememberedRow.ts'

/**
 * Props for cards and rows whose item has to be loaded before it opens: the click handler, and the
 * given note, which is replaced by "Opening…" while the item is loading.
 */
export function useOpenItemProps(open: () => Promise<unknown>, note: string) {
  const [isOpening, setOpening] = useState(false)
  const onOpen = async () => {
    rememberFocusedRow()
    setOpening(true)
    await open()
    setOpening(false)
  }
  return { note: isOpening ? 'Opening…' : note, onOpen: () => void onOpen() }
}
