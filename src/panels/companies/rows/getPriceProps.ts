import { parseAmount } from '../prices.ts'

interface PriceField {
  assistantFieldName: string
  value: number | string | null
  onChange: (value: number | null) => void
}

/**
 * Converts the props of a price field for a `NumberField`, because stored prices can be strings.
 */
export const getPriceProps = ({ value, ...control }: PriceField) => ({
  ...control,
  value: parseAmount(value),
  isMoney: true,
})
