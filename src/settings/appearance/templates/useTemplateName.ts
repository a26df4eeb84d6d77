import { useState } from 'react'
import { useUnsavedWork } from '../../../kit/data/index.ts'

export type TemplateName = ReturnType<typeof useTemplateName>

/**
 * The name that the user is typing for a new template. It is kept when they change tabs, and
 * closing the panel asks before discarding it.
 */
export function useTemplateName() {
  const [name, setName] = useState('')
  const hasInput = name.trim() !== ''
  const unsaved = useUnsavedWork(hasInput)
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
