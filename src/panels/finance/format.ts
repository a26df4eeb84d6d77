import { formatMinorUnitsAsMoney } from '../../lib/money.ts'
import { text, type Fields } from '../../lib/read.ts'
import { titleCaseKey } from '../../lib/text.ts'
import { formatDateTime } from '../../lib/time.ts'
import type { FinanceApproval, FinanceItem } from './finance.ts'

/** Time zone that is used if the service doesn't send the user's. */
const DEFAULT_ZONE = 'America/Los_Angeles'

/**
 * Returns the amount that is still owed on an invoice that is overdue or due soon. Null for other
 * items.
 */
export function getInvoiceDueAmount({
  item_kind,
  summary,
}: Pick<FinanceItem, 'item_kind' | 'summary'>) {
  if (item_kind !== 'invoice_overdue' && item_kind !== 'invoice_due_soon') return null
  return findAmountInSummary(summary, ['amount_due_minor', 'amount_remaining_minor'])
}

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
    findAmountInSummary(item.summary, ['amount_minor', 'amount_due_minor'])
  return [item.title, amount && formatCurrencyAmount(amount)].filter(Boolean).join(' · ')
}

const getCurrency = (summary: Fields): string => text(summary['currency']).trim().toUpperCase()

function findAmountInSummary(summary: Fields, names: readonly string[]) {
  const currency = getCurrency(summary)
  const minor = pickMinorAmount(summary, names)
  return currency && minor !== null ? { currency, minor } : null
}

/**
 * Returns the amount in the first of the named fields that contains a number, in whole minor units
 * such as cents.
 */
export function pickMinorAmount(summary: Fields, names: readonly string[]): number | null {
  for (const name of names) {
    const value = summary[name]
    // `Number` would convert an empty text to 0.
    const hasValue = typeof value === 'number' || (typeof value === 'string' && value.trim() !== '')
    if (hasValue && Number.isFinite(Number(value))) return Math.trunc(Number(value))
  }
  return null
}

export const formatCurrencyAmount = ({ currency, minor }: { currency: string; minor: number }) =>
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
  const currency = getCurrency(summary)
  return Object.entries(summary).flatMap(([name, value]) => {
    if (value === null || value === undefined || value === '') return []
    const minor = currency && name.endsWith('_minor') ? pickMinorAmount(summary, [name]) : null
    if (minor !== null)
      return [
        [titleCaseKey(name.slice(0, -'_minor'.length)), formatCurrencyAmount({ currency, minor })],
      ]
    const valueText = typeof value === 'object' ? JSON.stringify(value) : String(value as string)
    // `text` removes invisible characters that would reverse the text after them.
    return [[titleCaseKey(name), text(valueText)]]
  })
}
