import { useState, type ComponentProps } from 'react'
import type { FieldLabelProps } from './Field.tsx'
import { TextAreaField } from './TextAreaField.tsx'
import { TextField } from './TextField.tsx'

interface CommaSeparatedFieldProps
  extends
    FieldLabelProps,
    Pick<ComponentProps<'input'>, 'disabled' | 'placeholder' | 'autoComplete'> {
  value: readonly string[]
  onChange: (value: string[]) => void
  /** Maximum number of values. */
  limit?: number
  /**
   * Height of the field in lines. If this is set, the user can also separate values with line
   * breaks.
   */
  rows?: number
  /** Name by which the assistant identifies this field when it reads the panel. */
  assistantFieldName?: string | undefined
}

/** Several values, separated by commas. The text isn't reformatted until the field is left. */
export function CommaSeparatedField({
  value,
  onChange,
  limit,
  rows,
  ...rest
}: CommaSeparatedFieldProps) {
  const [typedText, setTypedText] = useState<string | null>(null)
  // If the values have changed elsewhere, they replace the typed text.
  const isInputCurrent =
    typedText !== null && splitValues(typedText, limit).join('\n') === value.join('\n')
  const fieldProps = {
    ...rest,
    value: isInputCurrent ? typedText : value.join(', '),
    onChange(text: string) {
      setTypedText(text)
      onChange(splitValues(text, limit))
    },
    onBlur: () => setTypedText(null),
  }
  return rows ? <TextAreaField {...fieldProps} rows={rows} /> : <TextField {...fieldProps} />
}

const splitValues = (text: string, limit: number | undefined) =>
  text
    .split(/[,\n]/)
    .map((part) => part.trim())
    .filter(Boolean)
    .slice(0, limit)
