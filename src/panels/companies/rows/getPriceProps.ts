import { parseAmount } from '../company.ts'

interface PriceField {
  field: string
  value: number | string | null
  onChange: (value: number | null) => void
}

/** Connects a price to a `NumberField`. Stored prices can be strings. */
export const getPriceProps = ({ value, ...control }: PriceField) => ({
  ...control,
  value: parseAmount(value),
  isMoney: true,
})
