import type { Tone } from '../../kit/ui/index.ts'
import { dictionary, flag, record, text, type Read } from '../../lib/read.ts'
import { parseTimeFromService } from '../../lib/time.ts'
import { getInvoiceDueAmount } from './details.ts'
import { request, type FinanceItem } from './finance.ts'

const readConnections = dictionary(
  record({ connection_status: text, status: text, connected: flag, coming_soon: flag }),
)

export const readIntegrationStatuses = record({
  company_integrations: readConnections,
  user_integrations: readConnections,
})

export type SettingsStatus = Read<typeof readIntegrationStatuses>

export const loadIntegrationStatuses = (signal: AbortSignal) =>
  request('/api/settings/status', {
    signal,
    read: readIntegrationStatuses,
    errorSources: [],
    fallback: 'Your finance connections could not be loaded.',
  })

export interface ProviderStatus {
  key: string
  label: string
  status: string
  connected: boolean
  /** False if the provider can't be connected yet ("coming soon"). */
  available: boolean
}

const FINANCE_PROVIDERS = [
  { key: 'quickbooks', label: 'QuickBooks' },
  { key: 'square', label: 'Square' },
  { key: 'paypal', label: 'PayPal' },
  { key: 'stripe', label: 'Stripe' },
]

export function financeProviderStatuses(settings: SettingsStatus): ProviderStatus[] {
  return FINANCE_PROVIDERS.map(({ key, label }) => {
    const connection = settings.company_integrations[key] ?? settings.user_integrations[key]
    const fallback = connection?.connected ? 'connected' : 'disconnected'
    const connectionStatus = (
      connection?.connection_status ||
      connection?.status ||
      fallback
    ).toLowerCase()
    const available = !connection?.coming_soon && connectionStatus !== 'coming_soon'
    const connected = connectionStatus === 'connected' || connection?.connected === true
    const statusLabel = connected
      ? 'connected'
      : connectionStatus.replaceAll('_', ' ').trim() || 'not connected'
    return { key, label, status: available ? statusLabel : 'coming soon', connected, available }
  })
}

export const getProviderTone = ({ connected, available }: ProviderStatus): Tone =>
  connected ? 'success' : available ? 'warning' : 'info'

export interface ProviderOverview {
  overdueInvoices: number
  failedPayments: number
  /** Total of the unpaid invoices, separately for each currency. */
  receivables: { currency: string; minor: number }[]
  lastObservedAt: string | null
}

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
  const observed = providerItems
    .map(({ observed_at }) => ({
      text: observed_at,
      time: parseTimeFromService(observed_at)?.getTime(),
    }))
    .filter(({ time }) => time !== undefined)
    .toSorted((a, b) => (b.time ?? 0) - (a.time ?? 0))
  const countProviderItemsOfKind = (kind: string) =>
    providerItems.filter(({ item_kind }) => item_kind === kind).length
  return {
    overdueInvoices: countProviderItemsOfKind('invoice_overdue'),
    failedPayments: countProviderItemsOfKind('payment_failed'),
    receivables: [...sums].map(([currency, minor]) => ({ currency, minor })),
    lastObservedAt: observed[0]?.text ?? null,
  }
}
