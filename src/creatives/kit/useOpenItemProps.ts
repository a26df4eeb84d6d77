import { useState } from 'react'
import { rememberFocusedRow } from './focusRememberedRow.ts'

interface OpenItemOptions {
  open: () => Promise<unknown>
  /** Note to display while the item isn't being opened. */
  defaultNote: string
}

/**
 * Props for cards and rows whose item has to be loaded before it opens: the click handler, and the
 * note, which is "Opening…" while the item is loading.
 */
export function useOpenItemProps({ open, defaultNote }: OpenItemOptions) {
  const [isOpening, setOpening] = useState(false)
  const onOpen = async () => {
    rememberFocusedRow()
    setOpening(true)
    await open()
    setOpening(false)
  }
  return { note: isOpening ? 'Opening…' : defaultNote, onOpen: () => void onOpen() }
}
