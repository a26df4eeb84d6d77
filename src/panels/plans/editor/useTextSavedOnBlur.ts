import { useRef, useState } from 'react'
import { useUnsavedWorkTracker } from '../../../kit/data/index.ts'

export interface SavedTextOptions {
  label: string
  /**
   * Whether the text must not be empty. If the user leaves the field empty, the saved text is
   * restored.
   */
  required?: boolean
  /** The saved text. */
  value: string
  /** Returns whether the text was saved. */
  onSave: (text: string, changeDescription: string) => Promise<boolean>
}

/**
 * Holds the text of a field that is saved when it loses focus. The user can already change it again
 * during the save. The new text is then saved after the previous one.
 */
export function useTextSavedOnBlur({ label, required, value, onSave }: SavedTextOptions) {
  /** The text in the field. Null as long as it's the saved one. */
  const [input, setInput] = useState<string | null>(null)
  /** The text that is being saved. Null if no save is running. */
  const [savingText, setSavingText] = useState<string | null>(null)
  const lastSave = useRef<Promise<unknown>>(Promise.resolve())

  const isSavedOrSaving = input === null || input === (savingText ?? value)
  const isRequiredTextMissing = required && !input?.trim()
  const newText = isSavedOrSaving || isRequiredTextMissing ? null : input
  useUnsavedWorkTracker(newText && describeChange(newText), { canLeaveWhileSaving: true })

  /** Call this when the field loses focus. */
  async function saveInput() {
    if (input === null || input === savingText) return
    if (newText !== null) return saveText(newText)
    // The user has deleted a required text, or has changed the text back to the saved one. Show the
    // saved text or, during a save, the one that is being saved.
    setInput(savingText)
  }

  async function saveText(text: string) {
    setSavingText(text)
    const save = lastSave.current.then(() => onSave(text, describeChange(text)))
    lastSave.current = save
    const isSaved = await save
    // If the user has changed the text during the save, keep the new one.
    const resetIfUnchanged = (latest: string | null) => (latest === text ? null : latest)
    setSavingText(resetIfUnchanged)
    if (isSaved) setInput(resetIfUnchanged)
  }

  /**
   * Adds the field's name to its text for error messages. After the user has left the entry, a
   * value such as "7" alone would be meaningless.
   */
  function describeChange(text: string) {
    return [label, text].filter(Boolean).join(': ')
  }

  return { input, changeInput: setInput, saveInput }
}
