import { useState } from 'react'
import { useUnsaved } from '../../../kit/data/index.ts'

export type TemplateName = ReturnType<typeof useTemplateName>

/**
 * The typed name for a new template. It is kept when the user changes the tab, and closing the
 * panel asks about it.
 */
export function useTemplateName() {
  const [name, setName] = useState('')
  const hasInput = name.trim() !== ''
  const unsaved = useUnsaved(hasInput)
  return {
    name,
    setName,
    isTyping: hasInput,
    /** Discards the name without asking. */
    discard() {
      unsaved.discard()
      setName('')
    },
  }
}
