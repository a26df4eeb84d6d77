import { useRef, useState } from 'react'
import { useUnsavedWorkTracker } from '../../../kit/data/index.ts'
import { joinLinesWithSpaces } from '../../../lib/text.ts'

interface SupplyTextFieldProps {
  label: string
  placeholder?: string
  /**
   * Whether the field must not be empty. If the user leaves it empty, the saved text is restored.
   */
  required?: boolean
  /** The saved text. */
  value: string
  /** Returns whether the text was saved. */
  onSave: (text: string, changeDescription: string) => Promise<boolean>
}

/** Text field of a supply, which saves its text when it loses focus. */
export function SupplyTextField(props: SupplyTextFieldProps) {
  const { label, placeholder, value } = props
  const { input, changeInput, saveInput } = useTextSavedOnBlur(props)
  return (
    <input
      aria-label={label}
      placeholder={placeholder}
      value={input ?? joinLinesWithSpaces(value)}
      onChange={(event) => changeInput(event.target.value)}
      onBlur={() => void saveInput()}
      onKeyDown={(event) => {
        if (event.key !== 'Enter') return
        event.preventDefault()
        void saveInput()
      }}
    />
  )
}

/**
 * Holds the text of the field until it is saved. The field is in one of these states:
 *
 * - Unchanged: `input` is null.
 * - Edited: `savingText` is null.
 * - Saving: `input` and `savingText` are the same.
 * - Edited during a save: they differ. The new text is then saved after the previous one.
 */
function useTextSavedOnBlur({ label, required, value, onSave }: SupplyTextFieldProps) {
  const [input, setInput] = useState<string | null>(null)
  const [savingText, setSavingText] = useState<string | null>(null)
  const lastSave = useRef<Promise<unknown>>(Promise.resolve())

  const isRequiredTextMissing = required && !input?.trim()
  const hasInputToSave = input !== null && input !== (savingText ?? value) && !isRequiredTextMissing
  /**
   * Adds the field's name to its text for error messages. After the user has left the entry, a
   * value such as "7" alone would be meaningless.
   */
  const describeUnsavedInput = (text: string) => [label, text].filter(Boolean).join(': ')
  useUnsavedWorkTracker(hasInputToSave && input && describeUnsavedInput(input), {
    canLeaveWhileSaving: true,
  })

  const saveInput = async () => {
    const isUnchangedOrSaving = input === null || input === savingText
    if (isUnchangedOrSaving) return
    // Show the saved text again or, during a save, the text that is being saved.
    if (!hasInputToSave) return setInput(savingText)

    setSavingText(input)
    const pendingSave = lastSave.current.then(() => onSave(input, describeUnsavedInput(input)))
    lastSave.current = pendingSave
    const isSaved = await pendingSave
    // The user may have changed the text during the save, so only reset the text that was saved here.
    setSavingText((latest) => (latest === input ? null : latest))
    // Keep the text if saving failed.
    if (isSaved) setInput((latest) => (latest === input ? null : latest))
  }
  return { input, changeInput: setInput, saveInput }
}
