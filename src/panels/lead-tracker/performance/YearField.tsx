import { useState } from 'react'
import { NumberField } from '../../../kit/ui/index.ts'
import { parseYear } from './sales.ts'

interface YearFieldProps {
  year: number
  onChange: (year: number) => void
}

/**
 * Field for the year. It shows any input while the user types, but only calls `onChange` with valid
 * years.
 */
export function YearField({ year, onChange }: YearFieldProps) {
  const [text, setText] = useState<string | null>(null)
  return (
    <NumberField
      isTextValue
      label="Year"
      hideLabel
      min={2000}
      max={2100}
      className="qv-sales-year"
      value={text ?? String(year)}
      onChange={(next) => {
        setText(next)
        const parsedYear = parseYear(next)
        if (parsedYear !== null && parsedYear !== year) onChange(parsedYear)
      }}
      onBlur={() => setText(null)}
    />
  )
}
