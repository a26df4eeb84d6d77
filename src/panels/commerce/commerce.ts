/*
 * Defines the data of the Commerce panel, the requests that load and change it, and the functions
 * that turn it into display texts. The readers describe the shape of a response once, and the
 * types are derived from them, so data and types change together. All requests go through one HTTP
 * client, which decides what counts as success. The display functions are pure and work on data
 * that has passed through the readers.
 */
import type { Tone } from '../../kit/ui/index.ts'
import { createHttpClient } from '../../lib/http.ts'
import { path } from '../../lib/urls.ts'
import { flag, list, number, object, text, textId, type Fields, type Read } from '../../lib/read.ts'

/**
 * CommerceVendor is derived from this reader, so a field that is added or removed here changes the
 * type too.
 */
const readStore = object({
  vendor: textId,
  enabled: flag,
  connected: flag,
  display_name: text,
  status: text,
  shop_domain: text,
  store_url: text,
  location_id: text,
  server_url: text,
  last_error: text,
  connection_help: text,
})

/** An online store. An account has one for each `vendor`, such as "shopify". */
export type CommerceVendor = Read<typeof readStore>

/**
 * The components handle empty texts in these fields themselves, for example by showing "INFO" when
 * severity is empty.
 */
export const readAttentionItem = object({
  item_key: text,
  kind: text,
  severity: text,
  title: text,
  message: text,
  resource_type: text,
  resource_id: text,
  prompt: text,
})

export type AttentionItem = Read<typeof readAttentionItem>

/**
 * No field is certain to exist or to have a certain type, so look values up by name and convert
 * them before display, as commerceRecordLine does.
 */
export type StoreRecord = Fields

/**
 * Reads an order, item or payout of an online store. Keeps all fields, because they differ between
 * stores.
 */
const readStoreRecord = object({})

/**
 * Spread into the summary of the selected store, the totals of the rollup and the row of a store
 * in it. A count added here becomes part of all three.
 */
const totals = { recent_orders: number, low_stock: number, payouts: number }

/**
 * The two vendors lists serve different purposes: the outer one holds connection data for the form
 * and the status text, and the one in cross_vendor_summary holds counts for the rollup.
 */
export const readDashboard = object({
  runtime_enabled: flag,
  vendors: list(readStore),
  access: object({ can_manage_connections: flag, is_platform_operator: flag }),
  summary: object(totals),
  attention_items: list(readAttentionItem),
  recent_orders: list(readStoreRecord),
  low_stock: list(readStoreRecord),
  payouts: list(readStoreRecord),
  routine_suggestions: list(object({ key: textId, title: text, description: text, prompt: text })),
  cross_vendor_summary: object({
    enabled: flag,
    totals: object({ ...totals, connected_vendors: number, attention_items: number }),
    vendors: list(
      object({
        ...totals,
        vendor: textId,
        display_name: text,
        connected: flag,
        enabled: flag,
        attention_items: number,
        top_attention: list(object({ title: text })),
      }),
    ),
  }),
  warnings: list(text),
})

export type CommerceDashboard = Read<typeof readDashboard>

/**
 * Has more entries than VENDOR_ORDER: a Square store can be named in the rollup although
 * getAvailableStores doesn't return it.
 */
const LABELS: Record<string, string> = {
  shopify: 'Shopify',
  woocommerce: 'WooCommerce',
  square_commerce: 'Square',
}

/**
 * Both the display order and the list of permitted keys. A vendor that is absent here is never
 * returned by getAvailableStores, even if it is enabled.
 */
const VENDOR_ORDER = ['shopify', 'woocommerce']

/**
 * Empty names are skipped as well as absent ones. The key "shopify" without a store gives
 * "Shopify", and an unknown key gives "Commerce".
 */
export const getStoreName = (vendor: string, store?: CommerceVendor): string =>
  store?.display_name || LABELS[vendor] || 'Commerce'

/** Returns the online stores that this account can use, connected or not, in display order. */
export const getAvailableStores = ({
  vendors,
}: Pick<CommerceDashboard, 'vendors'>): CommerceVendor[] =>
  VENDOR_ORDER.flatMap((key) => vendors.find(({ vendor }) => vendor === key) ?? []).filter(
    ({ enabled }) => enabled,
  )

const request = createHttpClient({
  errorMessageSources: ['error'],
  fallbackMessage: 'The Commerce request failed. Please try again.',
  // Just an explicit false marks a failure, so a response without a success field is accepted.
  isSuccess: ({ success }) => success !== false,
})

export const loadCommerceDashboard = (vendor: string, signal: AbortSignal) =>
  request('/api/commerce/dashboard', {
    read: readDashboard,
    query: { vendor },
    signal,
    fallbackMessage: 'Unable to load Commerce Desk.',
  })

/**
 * One form type for both platforms. The field names are also the keys of the request body, so
 * renaming one changes what is sent.
 */
export interface ConnectionForm {
  shop_domain: string
  client_id: string
  client_secret: string
  access_token: string
  store_url: string
  consumer_key: string
  consumer_secret: string
  tenant_token: string
  server_url: string
}

/**
 * The type requires a value for each field, so a new form field must get its empty value here too.
 */
export const NO_CONNECTION: ConnectionForm = {
  shop_domain: '',
  client_id: '',
  client_secret: '',
  access_token: '',
  store_url: '',
  consumer_key: '',
  consumer_secret: '',
  tenant_token: '',
  server_url: '',
}

/**
 * Returns the body of the request that connects an online store. Only operators of the service can
 * set `tenant_token` and `server_url`.
 */
export function getStoreConnectionRequestBody(
  vendor: string,
  form: ConnectionForm,
  isOperator: boolean,
): Partial<ConnectionForm> {
  const { shop_domain, access_token, client_id, client_secret, tenant_token, server_url } = form
  const { store_url, consumer_key, consumer_secret } = form
  // Any vendor other than "woocommerce" gets the Shopify fields. Blank fields are not filtered out
  // but sent as empty texts. For a user who isn't an operator, the last spread receives false and
  // adds nothing, so a WooCommerce body then has exactly three keys.
  return {
    ...(vendor === 'woocommerce'
      ? { store_url, consumer_key, consumer_secret }
      : { shop_domain, access_token, client_id, client_secret }),
    ...(isOperator && { tenant_token, server_url }),
  }
}

const readConnectionResponse = object({ message: text, warning: text })

/**
 * The vendor key selects the URL, while storeName is used just for the error message.
 */
export const connectCommerceStore = (
  vendor: string,
  storeName: string,
  json: Partial<ConnectionForm>,
) =>
  request(path`/integrations/commerce/${vendor}/connect`, {
    method: 'POST',
    read: readConnectionResponse,
    json,
    fallbackMessage: `Unable to connect ${storeName}.`,
  })

export const disconnectCommerceStore = (vendor: string, storeName: string) =>
  request(path`/integrations/commerce/${vendor}/disconnect`, {
    method: 'POST',
    read: readConnectionResponse,
    fallbackMessage: `Unable to disconnect ${storeName}.`,
  })

/** Returns a text with the address and connection status of an online store. */
export function getStoreConnectionStatusText(
  storeName: string,
  store: CommerceVendor | undefined,
): string {
  // An undefined store and a store that isn't connected give the same text.
  if (!store?.connected) return `No ${storeName} store connected`
  const { shop_domain, store_url, location_id, status } = store
  const address = shop_domain || store_url || location_id || `Connected ${storeName} store`
  return `${address} · Status: ${status || 'connected'}`
}

/**
 * The order sets the priority: a record with both a name and an id is titled with its name.
 */
const TITLES = ['name', 'title', 'order_name', 'order_number', 'email', 'sku', 'id']
const QUANTITIES = [
  'quantity',
  'available',
  'available_quantity',
  'inventory_quantity',
  'stock_quantity',
]
const AMOUNTS = ['total_price', 'total', 'amount', 'gross_amount']

/**
 * Returns the title and details with which lists display an order, item or payout. Uses the fields
 * that its online store provides.
 */
export function commerceRecordLine(record: StoreRecord, fallback: string) {
  // Goes through the names in their listed order and returns the first value that passes the
  // check, or undefined if none does.
  const findFirstFieldValue = (names: string[], isPresent: (value: unknown) => boolean) =>
    names.map((name) => record[name]).find(isPresent)
  // Zero must count as present here, because "Qty 0" is what a sold-out item should show.
  const quantity = findFirstFieldValue(QUANTITIES, (value) => value !== null && value !== undefined)
  // Boolean skips the number 0 and empty texts, but keeps "0.00" because it is a non-empty text.
  const amount = findFirstFieldValue(AMOUNTS, Boolean)
  // Parts without a value become an empty text or false and are filtered out before joining, so no
  // stray separators remain. Trimming removes the space left by an absent currency: an amount of
  // 12 gives "12".
  return {
    title: text(findFirstFieldValue(TITLES, Boolean)) || fallback,
    detail: [
      text(record['status']),
      text(record['financial_status']),
      text(record['fulfillment_status']),
      quantity !== undefined && `Qty ${text(quantity)}`,
      amount !== undefined && `${text(amount)} ${text(record['currency'])}`.trim(),
    ]
      .filter(Boolean)
      .join(' · '),
  }
}

/**
 * The comparison is exact, so an empty, unknown or differently capitalized severity gets the info
 * tone.
 */
export const getSeverityTone = (severity: string): Tone =>
  severity === 'critical' ? 'error' : severity === 'warning' ? 'warning' : 'info'
