import type { Integration } from '../catalogue.ts'
import { formOf } from '../providers.ts'
import { ManualDialog } from './ManualDialog.tsx'
import type { ConnectAnswer } from './requests.ts'
import { PayPalDialog } from './PayPalDialog.tsx'
import { SignInDialog } from './SignInDialog.tsx'
import { StripeDialog } from './StripeDialog.tsx'

export interface ConnectDialogProps {
  integration: Integration
  /** Works for the platform, and sees what only its developers need. */
  isOperator: boolean
  onSignIn: (address: string, integration: Integration) => void
  /** Tries what was typed in, and says at the top of the panel that it worked. */
  connect: (values: Record<string, string>) => Promise<ConnectAnswer>
  onClose: () => void
}

/** Leads through the connection of one service. */
export function ConnectDialog(props: ConnectDialogProps) {
  const { key } = props.integration
  if (key === 'quickbooks' || key === 'square') return <SignInDialog {...props} provider={key} />
  if (key === 'stripe') return <StripeDialog {...props} />
  if (key === 'paypal') return <PayPalDialog {...props} />
  const fields = formOf(key)
  return fields ? <ManualDialog {...props} fields={fields} /> : null
}
