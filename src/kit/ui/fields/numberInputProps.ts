import type { ComponentProps } from 'react'

/** Props of `<input>` that don't exist here, or that have another type. */
type ReplacedProps = 'ref' | 'type' | 'value' | 'onChange' | 'required'

export type NumberInputProps = Omit<ComponentProps<'input'>, ReplacedProps> & {
  /** Name by which the assistant identifies this field when it reads the panel. */
  assistantFieldName?: string | undefined
  /** Reports a number only when the field loses the focus or Enter is pressed. */
  reportsOnBlur?: boolean
  /** Reports a number that is out of range only when the field loses the focus. */
  checksRangeOnBlur?: boolean
  /**
   * Whether the number is an amount of money. If the user's system has a decimal comma, "1.250" is
   * read as 1250. Defaults to true for `step={0.01}`.
   */
  isMoney?: boolean
} & NumberValueProps

/**
 * The variants differ in what an empty field reports, so that `onChange` only has to accept null if
 * it can occur:
 *
 *     by default         null
 *     `required`         nothing, and the browser doesn't submit the form
 *     `valueIfEmpty`     this number, once the field has lost the focus
 *     `isTextValue`      an empty text
 */
type NumberValueProps = OptionalValueProps | RequiredValueProps | DefaultValueProps | TextValueProps

interface OptionalValueProps {
  isTextValue?: false | undefined
  required?: false | undefined
  valueIfEmpty?: undefined
  value: number | null
  onChange: (value: number | null) => void
}

interface RequiredValueProps {
  isTextValue?: false | undefined
  required: true
  valueIfEmpty?: number | undefined
  value: number | null
  onChange: (value: number) => void
}

interface DefaultValueProps {
  isTextValue?: false | undefined
  required?: false | undefined
  valueIfEmpty: number
  value: number | null
  onChange: (value: number) => void
}

/** For records that store numbers as text: "84,50" becomes "84.50". */
interface TextValueProps {
  isTextValue: true
  required?: boolean | undefined
  valueIfEmpty?: undefined
  value: string
  onChange: (numberText: string) => void
}
