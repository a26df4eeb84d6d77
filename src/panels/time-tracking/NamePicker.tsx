import { useState } from 'react'
import { IconButton, SelectField, TextField } from '../../kit/ui/index.ts'

const NEW = '__new__'

interface NamePickerProps {
  label: string
  hideLabel?: boolean
  field: string
  value: string
  onChange: (name: string) => void
  choices: readonly string[]
  /** Displayed while nothing is selected, for example "Select a project...". */
  none: string
  /** The option for entering a new name. */
  add: string
  placeholder: string
  required?: boolean
  autoFocus?: boolean
  /** Called with the new name when the user leaves its field. */
  onLeave?: (name: string) => void
}

/** Lets the user select a known name or enter a new one. */
export function NamePicker(props: NamePickerProps) {
  const { value, onChange, choices, none, add, placeholder, onLeave, autoFocus, ...words } = props
  const [typing, setTyping] = useState(false)
  const [isBack, setBack] = useState(false)
  // Keep the text field while the user is typing, because a known name may be the beginning of a
  // new one.
  if (!typing && (value === '' || choices.includes(value)))
    return (
      <SelectField
        {...words}
        autoFocus={isBack || autoFocus}
        value={value}
        options={[
          { value: '', label: none },
          ...choices.map((name) => ({ value: name, label: name })),
          { value: NEW, label: add },
        ]}
        onChange={(name) => {
          setTyping(name === NEW)
          onChange(name === NEW ? '' : name)
        }}
      />
    )
  return (
    <span className="qv-name-picker">
      <TextField
        {...words}
        autoFocus={typing}
        placeholder={placeholder}
        value={value}
        onChange={onChange}
        onFocus={() => setTyping(true)}
        onKeyDown={({ key }) => {
          // Enter submits the form. Trim the name before that, because a later change would count
          // as new input.
          if (key === 'Enter') onChange(value.trim())
        }}
        onBlur={() => {
          const name = value.trim()
          if (!name) return
          onChange(name)
          setTyping(false)
          onLeave?.(name)
        }}
      />
      <IconButton
        icon="close"
        label="Choose a known name"
        onClick={() => {
          setBack(true)
          setTyping(false)
          onChange('')
        }}
      />
    </span>
  )
}

/** The texts of all project pickers. */
export const PROJECT_WORDS = {
  none: 'Select a project...',
  add: '+ New project or task...',
  placeholder: 'Type a project or task name...',
}
