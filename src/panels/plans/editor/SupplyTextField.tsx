import { joinLinesWithSpaces } from '../../../lib/text.ts'
import { useTextSavedOnBlur, type SavedTextOptions } from './useTextSavedOnBlur.ts'

interface SupplyTextFieldProps extends SavedTextOptions {
  placeholder?: string
}

/** Text field of a supply, which saves its text when it loses focus. */
export function SupplyTextField({ placeholder, ...savedText }: SupplyTextFieldProps) {
  const { input, changeInput, saveInput } = useTextSavedOnBlur(savedText)
  return (
    <input
      aria-label={savedText.label}
      placeholder={placeholder}
      value={input ?? joinLinesWithSpaces(savedText.value)}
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
