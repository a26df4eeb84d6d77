import type { Amount } from '../../../lib/money.ts'

interface PriceField {
  field: string
  value: Amount
  onChange: (value: number | null) => void
}

/** Ties a price to a `NumberField`: the service may have stored it as a text. */
export const asNumber = ({ value, ...control }: PriceField) => ({
  ...control,
  value: value === null || value === undefined || value === '' ? null : Number(value),
})
