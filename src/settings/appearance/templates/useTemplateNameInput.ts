import { useState } from 'react'
import { useUnsavedWorkTracker } from '../../../kit/data/index.ts'

export type TemplateNameInput = ReturnType<typeof useTemplateNameInput>

/**
 * The name that the user is typing for a new template. It is kept when they change tabs, and
 * closing the panel asks before discarding it.
 */
export function useTemplateNameInput() {
  const [value, setValue] = useState('')
  const hasInput = value.trim() !== ''
  const unsaved = useUnsavedWorkTracker(hasInput)
  return {
    value,
    setValue,
    isTyping: hasInput,
    /** Discards the name without asking. */
    discard() {
      unsaved.discard()
      setValue('')
    },
  }
}
