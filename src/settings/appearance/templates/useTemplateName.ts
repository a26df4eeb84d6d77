import { useState } from 'react'
import { useUnsaved } from '../../../kit/data/index.ts'

export type TemplateName = ReturnType<typeof useTemplateName>

/**
 * The typed name for a new template. It is kept when the user changes the tab, and closing the
 * panel asks about it.
 */
export function useTemplateName() {
  const [name, type] = useState('')
  const isTyping = name.trim() !== ''
  const unsaved = useUnsaved(isTyping)
  return {
    name,
    type,
    isTyping,
    /** Discards the name without asking. */
    discard() {
      unsaved.discard()
      type('')
    },
  }
}
