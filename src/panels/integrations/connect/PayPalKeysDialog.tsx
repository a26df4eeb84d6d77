/*
 * Collects the client ID and secret of the company's own PayPal app in a list of setup steps and
 * sends them to the connect callback. The form starts from the keys that PayPalSetupDialog holds.
 * A successful save doesn't close the dialog: it reports the entered keys and the webhook path
 * from the answer through onConnected, and the parent then switches to the webhook phase.
 * Operators can also change the environment, which is otherwise sent as the parent chose it.
 */
import { useRef } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useForm } from '../../../kit/data/index.ts'
import {
  EditFormDialog,
  HintText,
  Notice,
  NewTabLink,
  SecretField,
  Section,
  SelectField,
  SupportCallout,
} from '../../../kit/ui/index.ts'
import type { ConnectDialogProps } from './ConnectIntegrationDialog.tsx'
import type { PayPalKeys } from './PayPalSetupDialog.tsx'
import { SetupStep } from './SetupStep.tsx'

interface PayPalConnectProps extends ConnectDialogProps {
  /**
   * Initial form values. The parent starts with an empty ID and secret, and with 'production'
   * unless the integration's connection environment is 'sandbox'.
   */
  keys: PayPalKeys
  /**
   * Called when PayPal is connected. `keys` are the entered keys, which are needed again to set up
   * the webhook.
   */
  onConnected: (keys: PayPalKeys, webhookPath: string) => void
}

export function PayPalKeysDialog(props: PayPalConnectProps) {
  const { isOperator, keys, connect, onConnected, onClose } = props
  // Carries the path from the save callback to onSaved, since the form's values have no place for
  // it. A ref can be read right after it is written, whereas a state variable would keep its old
  // value in the closures of the current render.
  const webhookPath = useRef('')
  // No path leads from saving to onClose here, unlike in the Stripe dialog. Closing at this point
  // would skip the optional webhook step, which needs the keys while they are still in memory.
  const form = useForm(
    keys,
    async (values) => {
      // The trimmed ID replaces the typed one in the request only. The returned values still hold
      // it as typed, which is why the webhook dialog trims it again before its own request. The
      // secret is sent exactly as entered; the trim in canSave merely detects a blank field.
      const answer = await connect({ ...values, client_id: values.client_id.trim() })
      // Must be set before the callback returns, because onSaved reads it. If connect rejects,
      // this line is skipped and the ref keeps its previous content, '' on the first try.
      webhookPath.current = answer.webhook_path
      return values
    },
    { onSaved: (values) => onConnected(values, webhookPath.current) },
  )
  const { environment, client_id: id, client_secret: secret } = form.values
  // Passes on just the environment. The client ID and secret are deliberately absent from the
  // filters and should stay that way when filters are added.
  usePanelAdapter({ view: 'paypal:connect', filters: { environment } })
  // Both keys must contain something other than white space before Connect is enabled. The
  // environment needs no such check, as it has a value from the start.
  return (
    <EditFormDialog
      form={form}
      title="Connect PayPal"
      saveLabel="Connect"
      canSave={id.trim() !== '' && secret.trim() !== ''}
      closesBy="buttons"
      onClose={onClose}
    >
      <HintText>
        About 10 minutes — or do it with us. PayPal requires each business to create its own free
        app to share data securely. It's a one-time setup — here's every click.
      </HintText>
      <h3 className="qv-setup-phase">Phase 1 — Connect</h3>
      <ol className="qv-setup-steps">
        <SetupStep number={1}>
          Open <NewTabLink href="https://developer.paypal.com">developer.paypal.com</NewTabLink> and
          log in with your <strong>PayPal Business</strong> account.
        </SetupStep>
        <SetupStep number={2}>
          Click <strong>Apps & Credentials</strong> in the top menu. Make sure the toggle says{' '}
          <strong>Live</strong>, not Sandbox.
        </SetupStep>
        <SetupStep number={3}>
          Click <strong>Create App</strong>. Name it <strong>Quorvin</strong>. Click{' '}
          <strong>Create App</strong> again.
        </SetupStep>
        <SetupStep number="3½">
          On your new app's page, scroll to <strong>Features</strong> and make sure{' '}
          <strong>Invoicing</strong> and <strong>Transaction Search</strong> are checked, then click{' '}
          <strong>Save</strong>. (Transaction Search can take a few hours for PayPal to switch on.)
        </SetupStep>
        <SetupStep number={4}>
          On the app page, copy the <strong>Client ID</strong> and paste it below.
          <SecretField
            label="Client ID"
            required
            value={id}
            onChange={(client_id) => form.change({ client_id })}
          />
        </SetupStep>
        <SetupStep number={5}>
          Click <strong>Show</strong> under <strong>Secret key</strong>, copy it, and paste it
          below.
          <SecretField
            label="Secret key"
            required
            value={secret}
            onChange={(client_secret) => form.change({ client_secret })}
          />
        </SetupStep>
        <SetupStep number={6}>
          Click <strong>Connect</strong> — we check the details work before saving them, encrypted.
        </SetupStep>
      </ol>
      <Notice>
        Quorvin reads your PayPal invoices and transactions to answer questions. With your approval
        it can draft an invoice — refunds, transfers, and payouts are never available.
      </Notice>
      {isOperator && (
        <Section title="Developer settings">
          <SelectField
            label="Environment"
            options={[
              { value: 'production', label: 'Production (live)' },
              { value: 'sandbox', label: 'Sandbox (test)' },
            ]}
            {...form.field('environment')}
          />
          <p>
            <strong>Tenant-owned app credentials:</strong> Quorvin validates the app before
            encrypted storage. Transaction Search may require PayPal reporting permission, and
            webhooks require the exact webhook ID configured for the generated Quorvin URL.
          </p>
        </Section>
      )}
      <SupportCallout />
    </EditFormDialog>
  )
}
