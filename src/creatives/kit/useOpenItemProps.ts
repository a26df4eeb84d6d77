import { useState } from 'react'
import { rememberFocusedRow } from './focusRememberedRow.ts'

interface OpenItemOptions {
  open: () => Promise<unknown>
  noteUnlessOpening: string
}

/**
 * Props for cards and rows whose item has to be loaded before it opens: the click handler, and the
 * note, which is "Opening…" while the item is loading.
 */
export function useOpenItemProps({ open, noteUnlessOpening }: OpenItemOptions) {
  const [isOpening, setOpening] = useState(false)
  const onOpen = async () => {
    rememberFocusedRow()
    setOpening(true)
    await open()
    setOpening(false)
  }
  return { note: isOpening ? 'Opening…' : noteUnlessOpening, onOpen: () => void onOpen() }
}
