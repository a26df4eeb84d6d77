import type { Integration } from '../catalogue.ts'
import { getConnectionForm } from '../providers.ts'
import { ConnectWithKeyDialog } from './ConnectWithKeyDialog.tsx'
import type { ConnectResponse } from './requests.ts'
import { PayPalSetupDialog } from './PayPalSetupDialog.tsx'
import { ProviderSignInDialog } from './ProviderSignInDialog.tsx'
import { ConnectStripeDialog } from './ConnectStripeDialog.tsx'

export interface ConnectDialogProps {
  integration: Integration
  /** Whether the user is a super admin, who also sees the developer settings. */
  isOperator: boolean
  onSignIn: (address: string, integration: Integration) => void
  /**
   * Sends the keys or other input to our service, which checks them with the provider. Shows a
   * toast once the external service is connected.
   */
  connect: (values: Record<string, string>) => Promise<ConnectResponse>
  onClose: () => void
}

/** Guides the user through connecting a service. */
export function ConnectIntegrationDialog(props: ConnectDialogProps) {
  const { key } = props.integration
  if (key === 'quickbooks' || key === 'square')
    return <ProviderSignInDialog {...props} provider={key} />
  if (key === 'stripe') return <ConnectStripeDialog {...props} />
  if (key === 'paypal') return <PayPalSetupDialog {...props} />
  const connectionForm = getConnectionForm(key)
  return connectionForm && <ConnectWithKeyDialog {...props} connectionForm={connectionForm} />
}
