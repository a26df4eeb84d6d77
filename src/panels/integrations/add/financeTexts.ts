/*
 * Turns the record of a finance connection into short texts: one line for environment and account,
 * one for the access mode, and a list of warnings. The two lines are built from optional parts
 * that `joinWithMiddleDots` filters, so a part that doesn't apply can simply be false or empty.
 * The functions only read the record, and the caller passes in whether the user is an operator.
 */
import type { NoticeTone } from '../../../kit/ui/index.ts'
import { isIntegrationConnected, type Integration } from '../catalogue.ts'

/** Returns the label of the connected account for each provider, such as "Company 4620". */
const ACCOUNTS: Record<string, (integration: Integration) => string> = {
  // With an empty ID, `&&` returns the empty string instead of "Company " without a number, and
  // the joining function then drops it.
  quickbooks: ({ provider_account_id: id }) => id && `Company ${id}`,
  paypal: ({ provider_account_id: id }) => id && `App ${id}`,
  square: ({ merchant_id: id }) => id && `Merchant ${id}`,
}

/** Returns the environment and the account of a connection, such as "Production · Company 4620". */
export function getEnvironmentAndAccountText(integration: Integration): string | null {
  const { key, connection_environment: environment } = integration
  const account = ACCOUNTS[key]
  // Providers without an entry in `ACCOUNTS`, such as Stripe, get no text, nor does a connection
  // without an environment. If only the ID is missing, the environment still appears: `sandbox`
  // with an empty ID gives "Sandbox".
  if (!account || !environment) return null
  return joinWithMiddleDots(
    environment === 'sandbox' ? 'Sandbox' : 'Production',
    account(integration),
  )
}

/**
 * The mode always comes first, followed by what applies to the provider. A PayPal connection
 * without writes or webhook gives "Quorvin mode: Read-only · Webhook not configured".
 */
export function getFinanceAccessText(integration: Integration, isOperator: boolean): string {
  const { key, finance_writes_enabled: canWrite, webhook_configured: hasWebhook } = integration
  return joinWithMiddleDots(
    `Quorvin mode: ${canWrite ? 'Guarded reads and approved writes' : 'Read-only'}`,
    key === 'quickbooks' && isOperator && 'Intuit scope: Accounting API',
    key === 'paypal' && `Webhook ${hasWebhook ? 'configured' : 'not configured'}`,
    key === 'square' && 'Payment lists may be eventually consistent',
  )
}

const joinWithMiddleDots = (...parts: (string | false | null | undefined)[]) =>
  parts.filter(Boolean).join(' · ')

interface Warning {
  tone: NoticeTone
  text: string
}

/**
 * Returns warnings about the connection to a finance provider, for example if the user has to sign
 * in again.
 */
export function getFinanceConnectionWarnings(integration: Integration): Warning[] {
  const isConnected = isIntegrationConnected(integration)
  const { key, reauthorization_required: mustRenew, write_scope_status: writeStatus } = integration
  // Several warnings can apply at once, and they are returned in this order. The two about
  // `writeStatus` exclude each other, because they compare the same value. The renewal warnings
  // don't require a connected status, and `connection_error` is added for any provider.
  const warnings: (Warning | false)[] = [
    key === 'quickbooks' &&
      mustRenew && {
        tone: 'error',
        text: 'Intuit authorization needs to be renewed. No financial reads will run until reconnected.',
      },
    key === 'paypal' &&
      isConnected &&
      !integration.webhook_configured && {
        tone: 'warning',
        text: 'PayPal webhooks are not configured. Manual reads still work, but Quorvin will not receive event-driven reread triggers for this connection.',
      },
    isConnected &&
      writeStatus === 'reauthorization_required_for_writes' && {
        tone: 'warning',
        text: 'Approved finance writes are enabled, but this connection has read-only provider scopes. Reconnect to grant the minimum write permissions before Quorvin can prepare or execute approved provider writes.',
      },
    isConnected &&
      writeStatus === 'read_only_scopes' && {
        tone: 'info',
        text: 'Provider authorization is currently read-only. Financial reads remain available; enabling approved writes later will require reconnection.',
      },
    (key === 'paypal' || key === 'square') &&
      mustRenew && {
        tone: 'error',
        text: 'Provider authorization needs attention before financial reads can run.',
      },
    integration.connection_error !== '' && {
      tone: 'error',
      text: integration.connection_error,
    },
  ]
  // Only `false` is removed, so each condition above has to be a real boolean; an empty string or
  // `null` would stay in the list.
  return warnings.filter((warning) => warning !== false)
}
