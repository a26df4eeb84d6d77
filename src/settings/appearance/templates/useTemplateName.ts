import { useState } from 'react'
import { useUnsaved } from '../../../kit/data/index.ts'

export type TemplateName = ReturnType<typeof useTemplateName>

/** The name that is typed for a new template: it outlasts a change of tab, and closing asks first. */
export function useTemplateName() {
  const [name, type] = useState('')
  const isTyping = name.trim() !== ''
  const unsaved = useUnsaved(isTyping)
  return {
    name,
    type,
    isTyping,
    /** Gives it up, at once. */
    discard() {
      unsaved.discard()
      type('')
    },
  }
}
