import { formatMoney, type Amount } from '../../lib/money.ts'

/** Reads a price, which can be free text such as "from 95" and must then be sent back unchanged. */
export const readPriceOrText = (value: unknown): number | string | null =>
  typeof value === 'number' || (typeof value === 'string' && value.trim()) ? value : null

/** Returns the price as a number, or null if it's missing or free text. */
export function parseAmount(value: Amount): number | null {
  const isGiven = value !== null && value !== undefined && value !== ''
  return isGiven && Number.isFinite(Number(value)) ? Number(value) : null
}

/**
 * Formats a price, such as "$12.50". Free text that was entered instead of a number is returned
 * unchanged.
 */
export function formatPrice(price: Amount): string | null {
  if (parseAmount(price) !== null) return formatMoney(price)
  return typeof price === 'string' ? price : null
}
