import { useState } from 'react'
import type { NativeFieldProps } from './Field.tsx'
import { TextField } from './TextField.tsx'

interface ListFieldProps extends Omit<NativeFieldProps<'input'>, 'value' | 'onChange'> {
  value: readonly string[]
  onChange: (value: string[]) => void
}

/** Several values with commas between them. What is typed stands as it is until the field is left. */
export function ListField({ value, onChange, onBlur, ...rest }: ListFieldProps) {
  const [typed, setTyped] = useState<string | null>(null)
  // Values that were changed from elsewhere win over what is typed.
  const isTyped = typed !== null && partsOf(typed).join('\n') === value.join('\n')
  return (
    <TextField
      {...rest}
      value={isTyped ? typed : value.join(', ')}
      onChange={(text) => {
        setTyped(text)
        onChange(partsOf(text))
      }}
      onBlur={(event) => {
        setTyped(null)
        onBlur?.(event)
      }}
    />
  )
}

const partsOf = (text: string) =>
  text
    .split(',')
    .map((part) => part.trim())
    .filter(Boolean)
