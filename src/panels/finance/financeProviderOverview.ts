import { parseTimeFromService } from '../../lib/time.ts'
import { getInvoiceDueAmount, type CurrencyAmount } from './amounts.ts'
import type { FinanceItem } from './finance.ts'

export interface ProviderOverview {
  overdueInvoices: number
  failedPayments: number
  /** Total of the unpaid invoices, separately for each currency. */
  receivables: CurrencyAmount[]
  lastObservedAt: string | null
}

/** Adds up the open finance items of a provider. */
export function financeProviderOverview(
  provider: string,
  items: readonly FinanceItem[],
): ProviderOverview {
  const providerItems = items.filter((item) => item.provider === provider)
  const sums = new Map<string, number>()
  for (const item of providerItems) {
    const due = getInvoiceDueAmount(item)
    if (due && due.minor > 0) sums.set(due.currency, (sums.get(due.currency) ?? 0) + due.minor)
  }
  const countProviderItemsOfKind = (kind: string) =>
    providerItems.filter(({ item_kind }) => item_kind === kind).length
  return {
    overdueInvoices: countProviderItemsOfKind('invoice_overdue'),
    failedPayments: countProviderItemsOfKind('payment_failed'),
    receivables: [...sums].map(([currency, minor]) => ({ currency, minor })),
    lastObservedAt: findLatestTime(providerItems.map(({ observed_at }) => observed_at)),
  }
}

/** Returns the latest of these times in its original format. Ignores texts that aren't a time. */
function findLatestTime(texts: readonly string[]): string | null {
  let latest: { text: string; time: number } | null = null
  for (const text of texts) {
    const time = parseTimeFromService(text)?.getTime()
    if (time !== undefined && (latest === null || time > latest.time)) latest = { text, time }
  }
  return latest?.text ?? null
}
