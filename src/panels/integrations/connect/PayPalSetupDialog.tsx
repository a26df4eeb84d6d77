import { useState } from 'react'
import { isIntegrationConnected, type Environment } from '../catalogue.ts'
import type { ConnectDialogProps } from './ConnectIntegrationDialog.tsx'
import { PayPalKeysDialog } from './PayPalKeysDialog.tsx'
import { PayPalWebhookDialog } from './PayPalWebhookDialog.tsx'

export interface PayPalKeys {
  environment: Environment
  client_id: string
  client_secret: string
}

/**
 * Dialog that connects the company's own PayPal app. After that, the user can set up a webhook
 * through which PayPal reports events such as payments.
 */
export function PayPalSetupDialog(props: ConnectDialogProps) {
  const { integration } = props
  const [phase, setPhase] = useState(isIntegrationConnected(integration) ? 'webhook' : 'connect')
  const [path, setPath] = useState('')
  const [keys, setKeys] = useState<PayPalKeys>({
    environment: integration.connection_environment === 'sandbox' ? 'sandbox' : 'production',
    client_id: '',
    client_secret: '',
  })
  if (phase === 'webhook')
    return (
      <PayPalWebhookDialog {...props} keys={keys} path={path || integration.webhook_url_path} />
    )
  return (
    <PayPalKeysDialog
      {...props}
      keys={keys}
      onConnected={(newKeys, webhookPath) => {
        setKeys(newKeys)
        setPath(webhookPath)
        setPhase('webhook')
      }}
    />
  )
}
