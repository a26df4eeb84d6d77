/*
 * Connects one length in the design brief to a number input, with the same limits from `SIZE` for
 * every length.
 */
import type { ReactNode } from 'react'
import { NumberField } from '../../../kit/ui/index.ts'
import { SIZE, type PrototypeBrief } from '../prototype.ts'
import { usePrototypeBriefField } from '../usePrototype.ts'

interface SizeFieldProps {
  /**
   * Accepts only keys of the brief that end in `_mm`, so `description`, for example, is a type
   * error.
   */
  name: Extract<keyof PrototypeBrief, `${string}_mm`>
  label: string
  assistantFieldName?: string
  placeholder?: string
  disabled?: boolean
  beside?: ReactNode
}

/** Field for a length in the design brief, in millimeters. */
export function PrintSizeField({ name, disabled = false, ...rest }: SizeFieldProps) {
  const [value = null, edit] = usePrototypeBriefField(name)
  return (
    <NumberField
      {...rest}
      min={SIZE.min}
      max={SIZE.max}
      step="any"
      disabled={disabled}
      value={value}
      onChange={edit}
    />
  )
}
