import { useState } from 'react'
import { rememberRow } from './returnToRow.ts'

/** For a card or row whose content comes from the service: it says so until that is there. */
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
