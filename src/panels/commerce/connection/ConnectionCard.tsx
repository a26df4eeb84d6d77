/*
 * Shows the connection status of one store and, below it, a form for its address and keys. Saving
 * follows a fixed path: the values are reduced to the fields for the platform and user, sent,
 * stripped of secrets, kept in local state and then reported to the parent through onConnected.
 * The parent also decides whether the card is open; the card just asks for a change through
 * onToggle. Fields for keys and client IDs pass through getSecretFieldProps, which withholds their
 * names from the assistant, while address fields name themselves explicitly.
 */
import { ChevronDown } from 'lucide-react'
import { useState } from 'react'
import { useForm } from '../../../kit/data/index.ts'
import { AnimatedCollapse } from '../../../kit/motion/index.ts'
import {
  Button,
  FieldGrid,
  IconButton,
  Notice,
  ActionError,
  SecretField,
  Section,
  SupportCallout,
  TextField,
} from '../../../kit/ui/index.ts'
import {
  connectCommerceStore,
  getStoreConnectionRequestBody,
  getStoreConnectionStatusText,
  NO_CONNECTION,
  type CommerceDashboard,
  type CommerceVendor,
  type ConnectionForm,
} from '../commerce.ts'
import { ShopifyGuide, WooCommerceGuide } from './guides.tsx'
import {
  CONSUMER_KEY_PREFIX,
  CONSUMER_SECRET_PREFIX,
  EXAMPLE_DOMAIN,
  EXAMPLE_STORE,
  TOKEN_PREFIX,
} from './scopes.ts'

interface ConnectionCardProps {
  store: CommerceVendor
  storeName: string
  /**
   * While this is undefined, the user counts as neither an operator nor someone who can manage
   * connections, so the card shows a sentence instead of the form.
   */
  access: CommerceDashboard['access'] | undefined
  /**
   * Owned by the parent. Both the header button and the close button leave it unchanged until the
   * parent passes a new value.
   */
  isOpen: boolean
  onToggle: (isOpen: boolean) => void
  /**
   * Awaited as part of the save, so the save isn't finished until the returned promise settles.
   */
  onConnected: (answer: { message: string; warning: string }) => Promise<unknown>
}

/**
 * Form that connects the selected online store or updates its API keys. Stored keys are never
 * displayed.
 */
export function ConnectionCard(props: ConnectionCardProps) {
  const { store, storeName, access, isOpen, onToggle, onConnected } = props
  // Used twice, to show the developer settings and to include their fields in the request body.
  // The two must agree, or an operator's input would be left out of the request.
  const isOperator = access?.is_platform_operator === true
  /**
   * The input of the last successful save, except secrets. The form keeps showing it, so that the
   * user doesn't have to enter it again for the next update.
   */
  const [keptInput, setKeptInput] = useState<Partial<ConnectionForm>>({})
  // Calculated on each render, so an address that arrives with a new store object takes precedence
  // over what the user typed earlier.
  const savedValues = getSavedValues(store, keptInput)
  const form = useForm(
    savedValues,
    async (values) => {
      const body = getStoreConnectionRequestBody(store.vendor, values, isOperator)
      // If the request fails, the steps below don't run: keptInput stays as it was and the parent
      // isn't notified.
      const { message, warning } = await connectCommerceStore(store.vendor, storeName, body)
      const newInput = omitSecrets(values)
      // Set before the parent is notified, so the input is already kept if onConnected brings in
      // new store data or fails.
      setKeptInput(newInput)
      await onConnected({ message: message || `${storeName} connection verified.`, warning })
      // These become the form's values after the save. savedValues dates from the render in which
      // the save began, so the new input must be spread over it. Neither part holds a key or
      // token, so those fields come out empty.
      return { ...savedValues, ...newInput }
    },
    // `createsRecord` makes the fields read-only while saving. The API keys are cleared after each
    // save, so changes that are typed during a save would later be saved without them.
    { createsRecord: true },
  )

  // The form is shown just to users who can manage connections; being an operator isn't enough.
  // Choosing the fields by comparing with "woocommerce" mirrors getStoreConnectionRequestBody, so
  // the two must change together. The close button needs a connected store, but the header can
  // toggle the card in either case.
  return (
    <section
      className="qv-commerce-connection qv-shape-container"
      aria-label={`${storeName} connection`}
    >
      <button
        type="button"
        className="qv-sales-connection-toggle"
        aria-expanded={isOpen}
        onClick={() => onToggle(!isOpen)}
      >
        <span>
          <strong>{storeName} connection</strong>
          <small>{getStoreConnectionStatusText(storeName, store)}</small>
        </span>
        <ChevronDown size={16} aria-hidden="true" />
      </button>
      <AnimatedCollapse open={isOpen} keepMounted>
        {access?.can_manage_connections ? (
          <form className="qv-commerce-form" onSubmit={form.submit}>
            {store.connection_help && <Notice>{store.connection_help}</Notice>}
            {!store.connected && (
              <p>
                Connect {storeName} here in Commerce Desk. Quorvin verifies a real store read before
                it labels the connection working.
              </p>
            )}
            {store.vendor === 'woocommerce' ? (
              <WooCommerceFields form={form} />
            ) : (
              <ShopifyFields form={form} />
            )}
            {isOperator && (
              <Section
                title="Developer settings"
                hidesTitleFromAssistant
                className="qv-section-quiet"
              >
                <SecretField
                  label="MCP shared secret override (operator only — leave blank to use the server value)"
                  {...getSecretFieldProps(form, 'tenant_token')}
                />
                <TextField
                  label="Tenant MCP server URL override (operator only)"
                  placeholder="https://…"
                  autoComplete="off"
                  {...form.field('server_url')}
                  assistantFieldName="Tenant MCP server URL override (operator only)"
                />
                <p>
                  Tenant MCP URLs are restricted to HTTPS public hosts or the configured local MCP
                  port for this vendor.
                </p>
              </Section>
            )}
            {store.last_error && <Notice tone="warning">{store.last_error}</Notice>}
            <SupportCallout />
            <ActionError>{form.error}</ActionError>
            <footer>
              {store.connected && (
                <IconButton icon="close" label="Close" onClick={() => onToggle(false)} />
              )}
              <Button type="submit" tone="primary" busy={form.saving}>
                {form.saving
                  ? 'Saving…'
                  : store.connected
                    ? 'Update connection'
                    : 'Save connection'}
              </Button>
            </footer>
          </form>
        ) : (
          <p className="qv-commerce-form">
            You can review Commerce data, but only an account administrator can add, update, or
            disconnect store credentials.
          </p>
        )}
      </AnimatedCollapse>
    </section>
  )
}

/** Returns the values that the form shows. The store's own data replaces `keptInput`. */
const getSavedValues = (
  store: CommerceVendor,
  keptInput: Partial<ConnectionForm>,
): ConnectionForm => ({
  ...NO_CONNECTION,
  ...keptInput,
  ...(store.shop_domain && { shop_domain: store.shop_domain }),
  ...(store.store_url && { store_url: store.store_url }),
  ...(store.server_url && { server_url: store.server_url }),
})

/**
 * Names the fields to keep instead of those to drop, so a field added to ConnectionForm is
 * forgotten after a save until it is listed here. The consumer key is dropped along with the
 * secrets, but the client ID is kept.
 */
const omitSecrets = ({ shop_domain, client_id, store_url, server_url }: ConnectionForm) => ({
  shop_domain,
  client_id,
  store_url,
  server_url,
})

interface FieldsProps {
  /**
   * Derived from useForm with ConnectionForm, so the fields below share the one form of the card
   * and its values.
   */
  form: ReturnType<typeof useForm<ConnectionForm>>
}

/**
 * Returns the props of a field for a secret or client ID. The field's name is left out, so that the
 * assistant can't read its value.
 */
const getSecretFieldProps = (form: FieldsProps['form'], name: keyof ConnectionForm) => {
  // Separates the name from the other props without changing the object that the form returned.
  const { assistantFieldName: _, ...fieldProps } = form.field(name)
  return fieldProps
}

/**
 * Shows the three fields that the request body contains for this platform. For the store URL,
 * assistantFieldName stands after the spread because the later prop wins. The consumer key is a
 * plain text field, yet it goes through getSecretFieldProps like the secret.
 */
const WooCommerceFields = ({ form }: FieldsProps) => (
  <>
    <WooCommerceGuide />
    <TextField
      label="Public HTTPS store URL (required)"
      placeholder={EXAMPLE_STORE}
      autoComplete="off"
      {...form.field('store_url')}
      assistantFieldName="Public HTTPS store URL (required)"
    />
    <FieldGrid columns={2}>
      <TextField
        label="WooCommerce consumer key (required)"
        placeholder={`${CONSUMER_KEY_PREFIX}…`}
        autoComplete="off"
        {...getSecretFieldProps(form, 'consumer_key')}
      />
      <SecretField
        label="WooCommerce consumer secret (required)"
        placeholder={`${CONSUMER_SECRET_PREFIX}…`}
        {...getSecretFieldProps(form, 'consumer_secret')}
      />
    </FieldGrid>
    <p>
      The store must be publicly reachable over HTTPS. Local and private staging stores cannot be
      connected.
    </p>
  </>
)

/**
 * Offers two ways to sign in: a client ID with its secret, or an existing access token. Nothing
 * here switches between them; the request body carries all of these fields, with the unused ones
 * as empty texts. As above, the domain's assistantFieldName must follow the spread to replace the
 * value from the form.
 */
const ShopifyFields = ({ form }: FieldsProps) => (
  <>
    <ShopifyGuide />
    <TextField
      label="Shopify store domain (required)"
      placeholder={EXAMPLE_DOMAIN}
      autoComplete="off"
      {...form.field('shop_domain')}
      assistantFieldName="Shopify store domain (required)"
    />
    <strong>Current Dev Dashboard app credentials</strong>
    <FieldGrid columns={2}>
      <TextField
        label="Shopify client ID"
        placeholder="Client ID"
        autoComplete="off"
        {...getSecretFieldProps(form, 'client_id')}
      />
      <SecretField
        label="Shopify client secret"
        placeholder="Client secret"
        {...getSecretFieldProps(form, 'client_secret')}
      />
    </FieldGrid>
    <p>Enter both fields together. Quorvin refreshes the short-lived Shopify token when needed.</p>
    <Section
      title="Use an existing custom-app token instead"
      hidesTitleFromAssistant
      className="qv-section-quiet"
    >
      <SecretField
        label="Shopify Admin API access token"
        placeholder={`${TOKEN_PREFIX}…`}
        {...getSecretFieldProps(form, 'access_token')}
      />
    </Section>
  </>
)
