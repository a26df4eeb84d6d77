import { useState } from 'react'
import { rememberRow } from './returnToRow.ts'

/**
 * For cards and rows that load their content from the service. Shows "Opening…" until it has
 * loaded.
 */
export function useOpening(open: () => Promise<unknown>, note: string) {
  const [isOpening, setOpening] = useState(false)
  const onOpen = async () => {
    rememberRow()
    setOpening(true)
    await open()
    setOpening(false)
  }
  return { note: isOpening ? 'Opening…' : note, onOpen: () => void onOpen() }
}
