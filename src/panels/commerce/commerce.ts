import type { Tone } from '../../kit/ui/index.ts'
import { createClient } from '../../lib/http.ts'
import { path } from '../../lib/urls.ts'
import { textOf } from '../../lib/read.ts'

export interface CommerceVendor {
  vendor: string
  enabled?: boolean
  connected?: boolean
  display_name?: string | null
  status?: string | null
  shop_domain?: string | null
  store_url?: string | null
  location_id?: string | null
  server_url?: string | null
  last_error?: string | null
  connection_help?: string | null
}

export interface AttentionItem {
  item_key?: string | null
  kind?: string
  severity?: string | null
  title?: string | null
  message?: string | null
  resource_type?: string | null
  resource_id?: string | number | null
  prompt?: string | null
}

export type StoreRecord = Record<string, unknown>

interface RollupRow {
  vendor: string
  display_name?: string
  connected?: boolean
  enabled?: boolean
  recent_orders?: number
  low_stock?: number
  payouts?: number
  attention_items?: number
  top_attention?: { title?: string }[]
}

export interface CommerceDashboard {
  runtime_enabled?: boolean
  vendors?: CommerceVendor[]
  access?: { can_manage_connections?: boolean; is_platform_operator?: boolean }
  summary?: { recent_orders?: number; low_stock?: number; payouts?: number }
  attention_items?: AttentionItem[]
  recent_orders?: StoreRecord[]
  low_stock?: StoreRecord[]
  payouts?: StoreRecord[]
  routine_suggestions?: { key: string; title: string; description: string; prompt: string }[]
  cross_vendor_summary?: {
    enabled?: boolean
    totals?: {
      connected_vendors?: number
      recent_orders?: number
      low_stock?: number
      attention_items?: number
    }
    vendors?: RollupRow[]
  }
  warnings?: string[]
}

const LABELS: Record<string, string> = {
  shopify: 'Shopify',
  woocommerce: 'WooCommerce',
  square_commerce: 'Square',
}

const OFFERED = ['shopify', 'woocommerce']

export const vendorName = (vendor: string, record?: CommerceVendor): string =>
  record?.display_name || LABELS[vendor] || 'Commerce'

/** The stores that this account can connect, in their order. */
export const offeredVendors = ({ vendors = [] }: CommerceDashboard): CommerceVendor[] =>
  OFFERED.flatMap((key) => vendors.find(({ vendor }) => vendor === key) ?? []).filter(
    ({ enabled }) => enabled === true,
  )

const request = createClient({
  errors: ['error'],
  fallback: (status) => `The Commerce request failed with HTTP ${status}.`,
  accept: ({ success }) => success !== false,
})

export const loadCommerceDashboard = (vendor: string, signal: AbortSignal) =>
  request<CommerceDashboard>('/api/commerce/dashboard', {
    query: { vendor },
    signal,
    fallback: 'Unable to load Commerce Desk.',
  })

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

/** What a store is sent: its own fields, and for operators those of the server. */
export function connectionBody(
  vendor: string,
  form: ConnectionForm,
  isOperator: boolean,
): Partial<ConnectionForm> {
  const { shop_domain, access_token, client_id, client_secret, tenant_token, server_url } = form
  const { store_url, consumer_key, consumer_secret } = form
  return {
    ...(vendor === 'woocommerce'
      ? { store_url, consumer_key, consumer_secret }
      : { shop_domain, access_token, client_id, client_secret }),
    ...(isOperator && { tenant_token, server_url }),
  }
}

interface ConnectionAnswer {
  message?: string
  warning?: string
}

export const connectCommerceStore = (vendor: string, name: string, json: Partial<ConnectionForm>) =>
  request<ConnectionAnswer>(path`/integrations/commerce/${vendor}/connect`, {
    method: 'POST',
    json,
    fallback: `Unable to connect ${name}.`,
  })

export const disconnectCommerceStore = (vendor: string, name: string) =>
  request<ConnectionAnswer>(path`/integrations/commerce/${vendor}/disconnect`, {
    method: 'POST',
    fallback: `Unable to disconnect ${name}.`,
  })

/** Where a store is, and how its connection does. */
export function connectionLine(name: string, vendor: CommerceVendor | undefined): string {
  if (!vendor?.connected) return `No ${name} store connected`
  const { shop_domain, store_url, location_id, status } = vendor
  const place = shop_domain || store_url || location_id || `Connected ${name} store`
  return `${place} · Status: ${status || 'connected'}`
}

const TITLES = ['name', 'title', 'order_name', 'order_number', 'email', 'sku', 'id']
const QUANTITIES = [
  'quantity',
  'available',
  'available_quantity',
  'inventory_quantity',
  'stock_quantity',
]
const AMOUNTS = ['total_price', 'total', 'amount', 'gross_amount']

/** An order, an item or a payout in two lines, from whichever fields its store has. */
export function commerceRecordLine(record: StoreRecord, fallback: string) {
  const first = (names: string[], isThere: (value: unknown) => boolean) =>
    names.map((name) => record[name]).find(isThere)
  const quantity = first(QUANTITIES, (value) => value !== null && value !== undefined)
  const amount = first(AMOUNTS, Boolean)
  return {
    title: textOf(first(TITLES, Boolean)) || fallback,
    detail: [
      textOf(record['status']),
      textOf(record['financial_status']),
      textOf(record['fulfillment_status']),
      quantity !== undefined && `Qty ${textOf(quantity)}`,
      amount !== undefined && `${textOf(amount)} ${textOf(record['currency'])}`.trim(),
    ]
      .filter(Boolean)
      .join(' · '),
  }
}

export const severityTone = (severity: string | null | undefined): Tone =>
  severity === 'critical' ? 'error' : severity === 'warning' ? 'warning' : 'info'

interface Question {
  label: string
  prompt: string
}

/** What can be asked about an item that needs attention. Nothing is changed before an approval. */
export function attentionQuestions(item: AttentionItem, store: string): Question[] {
  const { kind = '', resource_id } = item
  const questions = [
    {
      label: 'Ask Quorvin',
      prompt:
        item.prompt ||
        `Review this ${store} Commerce Desk attention item and tell me the verified state and safe next step.`,
    },
  ]
  if (kind === 'refund_or_return')
    questions.push({
      label: 'Prepare refund review',
      prompt: `Review ${store} order ${resource_id} and, if appropriate, stage a refund proposal for approval. Do not execute the refund yet.`,
    })
  if (kind === 'low_stock' || kind === 'out_of_stock')
    questions.push({
      label: 'Prepare stock review',
      prompt: `Review ${store} inventory item ${resource_id} and, if appropriate, stage an inventory adjustment proposal for approval. Do not execute the adjustment yet.`,
    })
  return questions
}

export const reviewAllQuestion = (store: string) =>
  `Review the ${store} Commerce Desk attention items and tell me the verified safe next steps. Do not run refunds or inventory changes without my explicit approval.`

export const ROLLUP_QUESTION =
  'Summarize all connected Commerce stores. Compare recent orders, low-stock items, payouts, and attention items. Do not execute any writes.'

export const suggestedQuestions = (store: string) => [
  `Any ${store} orders overnight?`,
  `Are we low on anything in ${store}?`,
  `Search ${store} products by SKU`,
]
