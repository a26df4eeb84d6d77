/*
 * Renders the numbered steps for creating a restricted Stripe key, with the field for pasting it
 * inside the last step. The typed key lives in a form from useForm, and EditFormDialog receives
 * that form together with the condition for enabling Connect. Saving hands the key to the connect
 * callback from the props, and the caller's onClose is registered as the form's onSaved handler.
 * Operators also see a section of plain text about permissions, which has no influence on what is
 * sent.
 */
import { useForm } from '../../../kit/data/index.ts'
import {
  EditFormDialog,
  HintText,
  Notice,
  NewTabLink,
  SecretField,
  Section,
  SupportCallout,
} from '../../../kit/ui/index.ts'
import type { ConnectDialogProps } from './ConnectIntegrationDialog.tsx'
import { SetupStep } from './SetupStep.tsx'

/**
 * Dialog for connecting Stripe with a key that the user creates. They decide which permissions the
 * key has.
 */
export function ConnectStripeDialog({ isOperator, connect, onClose }: ConnectDialogProps) {
  // The save callback waits for connect, so a rejected promise rejects the save as well and the
  // return is not reached. Closing is tied to a finished save through onSaved, not to the click on
  // Connect.
  const form = useForm(
    { key: '' },
    async (values) => {
      // The form calls this value `key`, but it is sent as `stripe_api_key`. Spaces or line breaks
      // picked up while copying are cut off, so " abc " goes out as "abc".
      await connect({ stripe_api_key: values.key.trim() })
      return values
    },
    { onSaved: onClose },
  )
  // The trim in canSave matches the one on saving: three spaces count as empty, so Connect stays
  // disabled. The `rk_live_` prefix is shown as a hint but not enforced here, which fits the
  // operator note that full secret keys are still accepted.
  return (
    <EditFormDialog
      form={form}
      title="Connect Stripe"
      saveLabel="Connect"
      canSave={form.values.key.trim() !== ''}
      closesBy="buttons"
      onClose={onClose}
    >
      <HintText>
        About 5 minutes. Quorvin connects to Stripe with a key that YOU create and control — it can
        only do what you allow, and you can turn it off in Stripe at any time.
      </HintText>
      <ol className="qv-setup-steps">
        <SetupStep number={1}>
          Open your{' '}
          <NewTabLink href="https://dashboard.stripe.com/apikeys">Stripe API keys page</NewTabLink>.
        </SetupStep>
        <SetupStep number={2}>
          Click <strong>+ Create restricted key</strong>.
        </SetupStep>
        <SetupStep number={3}>
          Name it <strong>Quorvin</strong>.
        </SetupStep>
        <SetupStep number={4}>
          Set these permissions. Everything else stays <strong>None</strong>:
          <ul className="qv-integrations-list">
            <li>
              Customers → <strong>Read</strong>
            </li>
            <li>
              Invoices → <strong>Read</strong> (choose <strong>Write</strong> only if you want
              Quorvin to draft invoices for your approval)
            </li>
            <li>
              Subscriptions → <strong>Read</strong>
            </li>
            <li>
              Charges → <strong>Read</strong>
            </li>
            <li>
              Payment Links → <strong>Write</strong> only if you want approved payment links
            </li>
          </ul>
        </SetupStep>
        <SetupStep number={5}>
          Click <strong>Create key</strong>, then copy the key. A live restricted key starts with{' '}
          <code>rk_live_</code>.
        </SetupStep>
        <SetupStep number={6}>
          Paste it below and click <strong>Connect</strong> — we check it works before saving it,
          encrypted.
          <SecretField
            label="Restricted key"
            required
            placeholder="rk_live_..."
            value={form.values.key}
            onChange={(key) => form.change({ key })}
          />
        </SetupStep>
      </ol>
      <Notice>
        Quorvin never charges cards, refunds, moves, or pays out money. Anything it drafts waits for
        your explicit approval.
      </Notice>
      {isOperator && (
        <Section title="Developer settings">
          <p>
            <strong>Restricted-key diagnostics:</strong> Customers Read is verified during
            connection. Other Stripe permissions are verified when the matching operation runs. Full
            secret keys remain accepted by the existing backend for operator recovery, but
            restricted keys are the tenant-facing path.
          </p>
        </Section>
      )}
      <SupportCallout />
    </EditFormDialog>
  )
}
