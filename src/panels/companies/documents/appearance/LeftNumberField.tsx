import { useState } from 'react'
import { NumberField } from '../../../../kit/ui/index.ts'

interface LeftNumberFieldProps {
  label: string
  value: number | null
  min: number
  max: number
  step?: number
  placeholder?: string
  /** What an emptied field stands for; without it the field may stay empty. */
  usual?: number
  onChange: (value: number | null) => void
}

/** A number that counts once its field is left, brought between its limits. */
export function LeftNumberField({ value, usual, onChange, ...field }: LeftNumberFieldProps) {
  const [typed, setTyped] = useState<{ number: number | null } | null>(null)
  const leave = () => {
    if (!typed) return
    setTyped(null)
    const number = typed.number ?? usual ?? null
    const kept = number === null ? null : Math.max(field.min, Math.min(field.max, number))
    if (kept !== value) onChange(kept)
  }
  return (
    <NumberField
      {...field}
      value={typed ? typed.number : value}
      onChange={(number) => setTyped({ number })}
      onBlur={leave}
      onKeyDown={(event) => {
        if (event.key !== 'Enter') return
        event.preventDefault()
        leave()
      }}
    />
  )
}
