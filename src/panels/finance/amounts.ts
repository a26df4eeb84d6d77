import { text, type Fields } from '../../lib/read.ts'
import type { FinanceItem } from './finance.ts'

/** An amount in whole minor units of its currency, such as cents. */
export interface CurrencyAmount {
  currency: string
  minor: number
}

/**
 * Returns the amount that is still owed on an invoice that is overdue or due soon. Null for other
 * items.
 */
export function getInvoiceDueAmount({
  item_kind,
  summary,
}: Pick<FinanceItem, 'item_kind' | 'summary'>): CurrencyAmount | null {
  if (item_kind !== 'invoice_overdue' && item_kind !== 'invoice_due_soon') return null
  return getAmountWithCurrency(summary, ['amount_due_minor', 'amount_remaining_minor'])
}

/** Like `pickMinorAmount`, but with the currency. Returns null if the currency is unknown. */
export function getAmountWithCurrency(
  summary: Fields,
  names: readonly string[],
): CurrencyAmount | null {
  const currency = getCurrency(summary)
  const minor = pickMinorAmount(summary, names)
  return currency && minor !== null ? { currency, minor } : null
}

const getCurrency = (summary: Fields): string => text(summary['currency']).trim().toUpperCase()

/** Returns the amount in the first of the named fields that contains a number. */
export function pickMinorAmount(summary: Fields, names: readonly string[]): number | null {
  for (const name of names) {
    const value = summary[name]
    // `Number` would convert an empty text to 0.
    const hasValue = typeof value === 'number' || (typeof value === 'string' && value.trim() !== '')
    if (hasValue && Number.isFinite(Number(value))) return Math.trunc(Number(value))
  }
  return null
}
