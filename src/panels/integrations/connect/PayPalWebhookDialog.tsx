/*
 * Shows the company's webhook address for copying and takes the webhook ID that PayPal gives in
 * return. Saving sends the ID together with the PayPal keys through the same connect callback that
 * made the connection. The keys come from the previous phase if they were just entered; otherwise
 * the user types them again in an extra section. After a successful save the dialog stays open,
 * locks the ID field and offers Done instead of Skip for now.
 */
import { useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useForm } from '../../../kit/data/index.ts'
import {
  Button,
  DialogFooter,
  ModalDialog,
  Notice,
  ActionError,
  SecretField,
  Section,
  SupportCallout,
} from '../../../kit/ui/index.ts'
import { shellAssetUrl } from '../../../lib/urls.ts'
import type { ConnectDialogProps } from './ConnectIntegrationDialog.tsx'
import type { PayPalKeys } from './PayPalSetupDialog.tsx'
import { SetupStep } from './SetupStep.tsx'
import { CopyableAddress } from './CopyableAddress.tsx'

/**
 * Serves as both the message and the marker for this failure: getMissingKeyError compares
 * form.error with it to decide whether to flag the key fields. Throwing a reworded or extended
 * text would break that comparison.
 */
const KEYS_MISSING =
  'For your security, Quorvin cannot display your saved PayPal values. Re-enter the Client ID and Secret key below to save a Webhook ID later.'

interface PayPalWebhookProps extends ConnectDialogProps {
  /** The PayPal keys that the user has just entered. Empty if PayPal was connected earlier. */
  keys: PayPalKeys
  /** URL path at our service to which PayPal sends this company's events. */
  path: string
}

/** Sets up a webhook, so that PayPal reports payments immediately. */
export function PayPalWebhookDialog(props: PayPalWebhookProps) {
  const { integration, keys, path, connect, onClose } = props
  // Starts as true if a webhook was already configured, in which case the ID field is disabled and
  // there is no save button. Later changes of the integration prop don't affect it, since useState
  // reads its argument on the first render only.
  const [isSaved, setSaved] = useState(integration.webhook_configured)
  // State without a setter, to hold the answer from the first render. It depends on the keys
  // passed in, not on the form, so the section for re-entering them doesn't disappear while the
  // user types a client ID.
  const [hasKeys] = useState(keys.client_id !== '')
  const address = getAbsoluteWebhookUrl(path)
  // Spreading the keys puts the environment into the request too, although this dialog has no
  // field for it. No onSaved is given, so the success message remains visible until the user
  // closes the dialog.
  const form = useForm({ ...keys, webhook_id: '' }, async (input) => {
    const client_id = input.client_id.trim()
    const webhook_id = input.webhook_id.trim()
    // Reached when PayPal was connected earlier and a key was left blank, as the save button only
    // checks the address and the webhook ID. Throwing before connect means that no incomplete
    // request is sent.
    if (!client_id || !input.client_secret.trim()) throw new Error(KEYS_MISSING)
    await connect({ ...input, client_id, webhook_id })
    // Runs only once connect has resolved. After a failure the field stays editable and the save
    // button remains, so the user can try again.
    setSaved(true)
    return input
  })
  const { values, saving } = form
  // Used by the footer button under both of its labels. It drops what is in the form, including
  // any typed keys, before telling the parent to close.
  const discardInputAndClose = () => {
    form.discard()
    onClose()
  }
  /**
   * Returns an error if the form was submitted without this PayPal key. Displaying the error also
   * expands the section that contains the key's field.
   */
  const getMissingKeyError = (key: string) =>
    form.error === KEYS_MISSING && !key.trim() ? 'Enter this again.' : null
  // The environment can be taken from the props because nothing in this dialog changes it. The
  // keys and the webhook ID are left out.
  usePanelAdapter({ view: 'paypal:webhook', filters: { environment: keys.environment } })
  return (
    <ModalDialog
      title="Connect PayPal"
      form={form}
      busy={saving}
      closesBy="buttons"
      onClose={onClose}
    >
      <form className="qv-connect-words" onSubmit={form.submit}>
        <Notice tone="success">
          <strong>PayPal is connected.</strong> One more optional step gives Quorvin instant payment
          updates.
        </Notice>
        <p>
          This is your business's personal Quorvin webhook address — PayPal will send payment events
          here so Quorvin stays current without waiting.
        </p>
        <CopyableAddress address={address} missing="Webhook address is loading…" />
        <ol className="qv-setup-steps">
          <SetupStep number={7}>
            Back on your Quorvin app page in PayPal, under <strong>Webhooks</strong>, click{' '}
            <strong>Add Webhook</strong>.
          </SetupStep>
          <SetupStep number={8}>
            Paste the address above into the <strong>Webhook URL</strong> box. Check{' '}
            <strong>All events</strong>. Click <strong>Save</strong>.
          </SetupStep>
          <SetupStep number={9}>
            PayPal shows a <strong>Webhook ID</strong> — copy it and paste it here.
            <SecretField
              label="Webhook ID"
              disabled={isSaved}
              value={values.webhook_id}
              onChange={(webhook_id) => form.change({ webhook_id })}
            />
          </SetupStep>
          <SetupStep number={10}>
            Click <strong>Skip for now</strong> if you want to finish later — everything works
            without it; updates arrive on Quorvin's regular schedule instead of instantly.
          </SetupStep>
        </ol>
        {!isSaved && !hasKeys && (
          <Section title="Saving this after your original connection?">
            <p>
              For your security, Quorvin cannot show your saved PayPal values. Re-enter the Client
              ID and Secret key from this same PayPal app so PayPal can verify the Webhook ID before
              Quorvin saves it.
            </p>
            <SecretField
              label="Client ID"
              error={getMissingKeyError(values.client_id)}
              value={values.client_id}
              onChange={(client_id) => form.change({ client_id })}
            />
            <SecretField
              label="Secret key"
              error={getMissingKeyError(values.client_secret)}
              value={values.client_secret}
              onChange={(client_secret) => form.change({ client_secret })}
            />
          </Section>
        )}
        {isSaved && (
          <Notice tone="success">Webhook ID saved. Instant PayPal updates are ready.</Notice>
        )}
        <SupportCallout />
        <DialogFooter>
          <ActionError>{form.error}</ActionError>
          <Button disabled={saving} onClick={discardInputAndClose}>
            {isSaved ? 'Done' : 'Skip for now'}
          </Button>
          {!isSaved && (
            <Button
              type="submit"
              tone="primary"
              busy={saving}
              disabled={!address || values.webhook_id.trim() === ''}
            >
              Save Webhook ID
            </Button>
          )}
        </DialogFooter>
      </form>
    </ModalDialog>
  )
}

/**
 * Returns the full address of the webhook at our service. The page's own origin isn't enough: in
 * the phone app, it's the device, which PayPal can't reach.
 */
function getAbsoluteWebhookUrl(path: string): string {
  // An empty path stays empty instead of being turned into an address. The caller then shows its
  // loading text and keeps both Copy and Save Webhook ID disabled.
  const address = path && shellAssetUrl(path)
  // The page's origin is just the base for a relative result; an address with its own scheme and
  // host keeps them. The canParse check comes first because the URL constructor throws on invalid
  // input, which would break rendering.
  return address && URL.canParse(address, window.location.origin)
    ? new URL(address, window.location.origin).href
    : ''
}
