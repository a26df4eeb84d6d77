import { formatMinorUnitsAsMoney } from '../../lib/money.ts'
import { text, type Fields } from '../../lib/read.ts'
import { titleCaseKey } from '../../lib/text.ts'
import { formatDateTime } from '../../lib/time.ts'
import { getAmountWithCurrency, getInvoiceDueAmount, type CurrencyAmount } from './amounts.ts'
import type { FinanceApproval, FinanceItem } from './finance.ts'

/** Time zone that is used if the service doesn't send the user's. */
const DEFAULT_ZONE = 'America/Los_Angeles'

/**
 * Describes what a proposed change is about, such as "Card fee, invoice 2032 · $31.40". Uses the
 * title and amount of the listed item to which the proposal refers.
 */
export function getProposalSubject(
  { provider, resource_id, capability }: FinanceApproval,
  items: readonly FinanceItem[],
): string {
  const matchesApproval = (item: FinanceItem) =>
    item.provider === provider && item.resource_id === resource_id
  const item = resource_id && items.find(matchesApproval)
  if (!item) return titleCaseKey(capability)
  // Items that aren't unpaid invoices, such as payments, have an amount instead of a debt.
  const amount =
    getInvoiceDueAmount(item) ??
    getAmountWithCurrency(item.summary, ['amount_minor', 'amount_due_minor'])
  return [item.title, amount && formatCurrencyAmount(amount)].filter(Boolean).join(' · ')
}

export const formatCurrencyAmount = ({ currency, minor }: CurrencyAmount) =>
  formatMinorUnitsAsMoney(minor, currency)

/**
 * Formats a time such as "Mar 14, 2026, 5:00 PM", in the time zone of the account. Dates without a
 * time are the same in every time zone.
 */
export const formatFinanceTime = (time: string, zone: string): string =>
  formatDateTime(time, { zone: zone || DEFAULT_ZONE })

/**
 * Formats the time at which a provider's data was last read, for example as "Observed Mar 14, 2026,
 * 5:00 PM".
 */
export function formatObservedAt(time: string, zone: string): string {
  const formattedTime = formatFinanceTime(time, zone)
  return formattedTime && `Observed ${formattedTime}`
}

/**
 * Returns the details of a finance item, such as an invoice, as pairs of a name and a formatted
 * value.
 */
export function getFinanceItemDetails(summary: Fields): [string, string][] {
  return Object.entries(summary).flatMap(([name, value]) => {
    if (value === null || value === undefined || value === '') return []
    // Amounts such as `fee_minor` are in minor units of the currency, such as cents.
    const amount = name.endsWith('_minor') && getAmountWithCurrency(summary, [name])
    if (amount)
      return [[titleCaseKey(name.slice(0, -'_minor'.length)), formatCurrencyAmount(amount)]]
    const valueText = typeof value === 'object' ? JSON.stringify(value) : String(value as string)
    // `text` removes invisible characters that would reverse the text after them.
    return [[titleCaseKey(name), text(valueText)]]
  })
}
