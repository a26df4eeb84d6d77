import type { Tone } from '../../kit/ui/index.ts'
import { dictionary, flag, record, text, type Read } from '../../lib/read.ts'
import { request } from './finance.ts'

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

/** `comingSoon` means that the provider can't be connected yet. */
type ProviderState = 'connected' | 'disconnected' | 'comingSoon'

export interface ProviderStatus {
  key: string
  label: string
  state: ProviderState
  /** The state as it is displayed. It can be more precise, such as "not configured". */
  status: string
}

const FINANCE_PROVIDERS = [
  { key: 'quickbooks', label: 'QuickBooks' },
  { key: 'square', label: 'Square' },
  { key: 'paypal', label: 'PayPal' },
  { key: 'stripe', label: 'Stripe' },
]

/** Returns the status of each provider. The company's connection has priority over the user's own. */
export function financeProviderStatuses(settings: SettingsStatus): ProviderStatus[] {
  return FINANCE_PROVIDERS.map(({ key, label }) => {
    const connection = settings.company_integrations[key] ?? settings.user_integrations[key]
    const status = (connection?.connection_status || connection?.status || '').toLowerCase()
    const isComingSoon = connection?.coming_soon || status === 'coming_soon'
    if (connection?.connected || status === 'connected')
      return { key, label, state: 'connected', status: isComingSoon ? 'coming soon' : 'connected' }
    if (isComingSoon) return { key, label, state: 'comingSoon', status: 'coming soon' }
    const statusText = (status || 'disconnected').replaceAll('_', ' ').trim()
    return { key, label, state: 'disconnected', status: statusText || 'not connected' }
  })
}

export const PROVIDER_TONES: Record<ProviderState, Tone> = {
  connected: 'success',
  disconnected: 'warning',
  comingSoon: 'info',
}
