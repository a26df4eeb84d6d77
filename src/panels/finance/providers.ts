import type { Tone } from '../../kit/ui/index.ts'
import { dictionary, flag, object, text, type Read } from '../../lib/read.ts'
import { request } from './finance.ts'

const readConnections = dictionary(
  object({ connection_status: text, status: text, connected: flag, coming_soon: flag }),
)

export const readIntegrationStatuses = object({
  company_integrations: readConnections,
  user_integrations: readConnections,
})

export type SettingsStatus = Read<typeof readIntegrationStatuses>

export const loadIntegrationStatuses = (signal: AbortSignal) =>
  request('/api/settings/status', {
    signal,
    read: readIntegrationStatuses,
    errorMessageSources: [],
    fallbackMessage: 'Your finance connections could not be loaded.',
  })

/** `comingSoon` means that the provider can't be connected yet, and isn't connected already. */
type ProviderState = 'connected' | 'disconnected' | 'comingSoon'

export interface ProviderStatus {
  key: string
  label: string
  state: ProviderState
  /** The state as it is displayed. It can be more precise, such as "not configured". */
  statusLabel: string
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
    // Depending on the integration, the service sends its status in one of two fields.
    const savedStatus = (connection?.connection_status || connection?.status || '').toLowerCase()
    const isConnected = connection?.connected || savedStatus === 'connected'
    const isComingSoon = connection?.coming_soon || savedStatus === 'coming_soon'
    return {
      key,
      label,
      state: isConnected ? 'connected' : isComingSoon ? 'comingSoon' : 'disconnected',
      // A provider can be both connected and "coming soon". It then works like any other that is
      // connected, but has this label.
      statusLabel: isComingSoon
        ? 'coming soon'
        : isConnected
          ? 'connected'
          : getDisconnectedLabel(savedStatus),
    }
  })
}

/**
 * Formats a status such as "not_configured". The last default is for a status that only consists of
 * underscores.
 */
const getDisconnectedLabel = (savedStatus: string): string =>
  (savedStatus || 'disconnected').replaceAll('_', ' ').trim() || 'not connected'

export const PROVIDER_TONES: Record<ProviderState, Tone> = {
  connected: 'success',
  disconnected: 'warning',
  comingSoon: 'info',
}
