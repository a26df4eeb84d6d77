import { amountIn } from '../company.ts'

interface PriceField {
  field: string
  value: number | string | null
  onChange: (value: number | null) => void
}

/** Ties a price to a `NumberField`: somebody may have typed it as a text. */
export const asNumber = ({ value, ...control }: PriceField) => ({
  ...control,
  value: amountIn(value),
  money: true,
})
