import type { ComponentProps } from 'react'

type OwnProps = 'ref' | 'type' | 'value' | 'onChange' | 'required'

export type NumberInputProps = Omit<ComponentProps<'input'>, OwnProps> & {
  /** Name by which the assistant identifies this field when it reads the panel. */
  field?: string | undefined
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
 * The value is text with `isTextValue`, and otherwise a number. An empty field reports null, unless
 * the number is `required` or has a `valueIfEmpty`.
 */
type NumberValueProps = OptionalValueProps | RequiredValueProps | DefaultValueProps | TextValueProps

interface OptionalValueProps {
  isTextValue?: false | undefined
  required?: false | undefined
  valueIfEmpty?: undefined
  value: number | null
  onChange: (value: number | null) => void
}

/** While the field is empty, the previous number is kept, and the browser doesn't submit the form. */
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
  /** The value of an empty field once it has lost the focus. */
  valueIfEmpty: number
  value: number | null
  onChange: (value: number) => void
}

/** For records that store numbers as text: "84,50" becomes "84.50", and an empty field is "". */
interface TextValueProps {
  isTextValue: true
  required?: boolean | undefined
  valueIfEmpty?: undefined
  value: string
  onChange: (digits: string) => void
}
