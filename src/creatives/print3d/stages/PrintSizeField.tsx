import type { ReactNode } from 'react'
import { NumberField } from '../../../kit/ui/index.ts'
import { SIZE, type PrintBrief } from '../prototype.ts'
import { usePrintBriefField } from '../usePrintEditor.ts'

interface SizeFieldProps {
  name: Extract<keyof PrintBrief, `${string}_mm`>
  label: string
  assistantFieldName?: string
  placeholder?: string
  disabled?: boolean
  beside?: ReactNode
}

/** Field for a length in the design brief, in millimeters. */
export function PrintSizeField({ name, disabled = false, ...rest }: SizeFieldProps) {
  const [value = null, edit] = usePrintBriefField(name)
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
