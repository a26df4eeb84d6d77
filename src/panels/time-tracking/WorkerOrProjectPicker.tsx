import { useState } from 'react'
import { IconButton, SelectField, TextField } from '../../kit/ui/index.ts'

const NEW_OPTION = '__new__'

interface WorkerOrProjectPickerProps {
  label: string
  hideLabel?: boolean
  assistantFieldName: string
  value: string
  onChange: (name: string) => void
  choices: readonly string[]
  /** Displayed while nothing is selected, for example "Select a project...". */
  emptyLabel: string
  /** Label of the option for entering a new name. */
  addLabel: string
  placeholder: string
  required?: boolean
  autoFocus?: boolean
  /** Called with the entered name when the user leaves the text field for a new name. */
  onNameEntered?: (name: string) => void
}

/** Lets the user select an existing project or worker by name, or enter a new name. */
export function WorkerOrProjectPicker(props: WorkerOrProjectPickerProps) {
  const {
    value,
    onChange,
    choices,
    emptyLabel,
    addLabel,
    placeholder,
    onNameEntered,
    autoFocus,
    ...fieldProps
  } = props
  const [isEnteringName, setIsEnteringName] = useState(false)
  const [shouldFocusSelect, setShouldFocusSelect] = useState(false)
  // Show the menu only if the user isn't typing a new name. While they are typing, the text can
  // match an existing name by chance, such as "Roof" on the way to "Roof repair".
  if (!isEnteringName && (value === '' || choices.includes(value)))
    return (
      <SelectField
        {...fieldProps}
        autoFocus={shouldFocusSelect || autoFocus}
        value={value}
        options={[
          { value: '', label: emptyLabel },
          ...choices.map((name) => ({ value: name, label: name })),
          { value: NEW_OPTION, label: addLabel },
        ]}
        onChange={(name) => {
          setIsEnteringName(name === NEW_OPTION)
          onChange(name === NEW_OPTION ? '' : name)
        }}
      />
    )
  return (
    <span className="qv-name-picker">
      <TextField
        {...fieldProps}
        autoFocus={isEnteringName}
        placeholder={placeholder}
        value={value}
        onChange={onChange}
        // The field is also displayed for a saved name that isn't among the choices. Once the user
        // edits it, it must not turn into a menu.
        onFocus={() => setIsEnteringName(true)}
        onKeyDown={({ key }) => {
          // Enter submits the form. Trim the name before that, because a later change would count
          // as new input.
          if (key === 'Enter') onChange(value.trim())
        }}
        onBlur={() => {
          const name = value.trim()
          if (!name) return
          onChange(name)
          setIsEnteringName(false)
          onNameEntered?.(name)
        }}
      />
      <IconButton
        icon="close"
        label="Choose from list"
        onClick={() => {
          setShouldFocusSelect(true)
          setIsEnteringName(false)
          onChange('')
        }}
      />
    </span>
  )
}

/** Texts for a `WorkerOrProjectPicker` in which the user selects a project. */
export const PROJECT_PICKER_TEXTS = {
  emptyLabel: 'Select a project...',
  addLabel: '+ New project or task...',
  placeholder: 'Type a project or task name...',
}
