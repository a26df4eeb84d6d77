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
  /** While nothing is chosen: "Select a project...". */
  none: string
  /** What leads to the field for a new name. */
  add: string
  placeholder: string
  required?: boolean
  /** Takes the focus when it comes. */
  autoFocus?: boolean
  /** The field for a new name was left, with this in it. */
  onLeave?: (name: string) => void
}

/** One of the known names, or a new one that is typed. */
export function NamePicker(props: NamePickerProps) {
  const { value, onChange, choices, none, add, placeholder, onLeave, autoFocus, ...words } = props
  const [typing, setTyping] = useState(false)
  const [isBack, setBack] = useState(false)
  // While somebody types, a known name is but the beginning of another one.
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
          // It sends the form, and what settles after that would count as typed anew.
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

/** The words of the project pickers are the same everywhere. */
export const PROJECT_WORDS = {
  none: 'Select a project...',
  add: '+ New project or task...',
  placeholder: 'Type a project or task name...',
}
