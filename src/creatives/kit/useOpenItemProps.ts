import { useState } from 'react'
import { rememberFocusedRow } from './focusRememberedRow.ts'

/**
 * For cards and rows in lists whose item is loaded when the user clicks them. Returns the click
 * handler, and a note that says "Opening…" until the item has loaded.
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
