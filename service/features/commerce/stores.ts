/*
 * Holds the state of the online stores and serves the commerce dashboard, connecting and
 * disconnecting, and a section of the home screen. Each world works on its own copies of `STORES`
 * and `FACTS`. Orders, stock and payouts are read through `getStoreDataIfConnected`, so a
 * disconnected store looks empty while its data is kept. Callers of the returned methods take an
 * order or item from `getFacts` and pass it to `markRefunded` or `setStock`, which change that
 * same object.
 */
import { dateTimeFromNow } from '../../company/dates.ts'
import { refuse, type World } from '../../world/world.ts'
import session, { isAdmin } from '../app/session.ts'
import dashboard from '../home/dashboard.ts'
import supplies from '../shopping/supplies.ts'

/** An online store that the company can connect, such as Shopify. */
export interface Store {
  vendor: 'shopify' | 'woocommerce'
  display_name: string
  enabled: boolean
  /**
   * Decides whether the orders, stock and payouts of the store can be seen.
   */
  connected: boolean
  status: string | null
  shop_domain: string | null
  store_url: string | null
  location_id: string | null
  server_url: string | null
  /**
   * Any value other than null marks the store as needing attention on the home screen.
   */
  last_error: string | null
  connection_help: string | null
  synced_at: string | null
}

/** The company's online stores, in which it sells a few gutter guards. */
export default function commerce(world: World) {
  const currentSession = world.use(session)
  // Copies each store, because connecting and disconnecting change the object in place and
  // `STORES` is shared by all worlds. The fields are plain values, so a shallow copy is enough.
  const stores = new Map(STORES.map((store) => [store.vendor, { ...store }]))
  // The cast only satisfies the type of the map. An unknown name from a request finds nothing and
  // leads to the 404.
  const getOnlineStoreOrThrow = (vendor: string) => {
    const store = stores.get(vendor as Store['vendor'])
    if (!store) throw refuse(404, 'This store no longer exists.')
    return store
  }
  const canManage = () => isAdmin(currentSession)
  const requireStoreManager = () => {
    if (!canManage()) throw refuse(403, 'Only an account administrator can do this.')
  }
  // Has to be a deep copy, because refunds and stock changes alter nested orders and items. With a
  // shallow copy they would show up in the next world too.
  const factsByStore = structuredClone(FACTS)
  // Returns the stored data itself, not a copy. That is what lets `markRefunded` and `setStock`
  // work on the objects it hands out.
  const getStoreDataIfConnected = ({ vendor, connected }: Store) =>
    connected ? factsByStore[vendor] : NO_FACTS
  /** Removes an order or item of an online store from the list of those that need attention. */
  const removeFromAttentionList = (resourceId: string) => {
    // The caller knows only the ID of the order or item and not its store, so all stores are
    // searched, including disconnected ones.
    for (const facts of Object.values(factsByStore))
      facts.attention = facts.attention.filter(({ resource_id }) => resource_id !== resourceId)
  }

  world.on('GET /api/commerce/dashboard', ({ query }) => {
    const store = getOnlineStoreOrThrow(query.get('vendor') ?? 'shopify')
    const { attention, orders, low, payouts } = getStoreDataIfConnected(store)
    const connectedStores = [...stores.values()].filter((it) => it.connected)
    // Includes disconnected stores, whose counts are 0.
    const rows = [...stores.values()].map((it) => {
      const own = getStoreDataIfConnected(it)
      return {
        vendor: it.vendor,
        display_name: it.display_name,
        connected: it.connected,
        enabled: it.enabled,
        recent_orders: own.orders.length,
        low_stock: own.low.length,
        payouts: own.payouts.length,
        attention_items: own.attention.length,
        top_attention: own.attention.slice(0, 2),
      }
    })
    // With the sample data, only Shopify counts at first, which makes four recent orders. Once
    // WooCommerce is connected, its one order raises the total to five.
    const sumField = (field: 'recent_orders' | 'low_stock' | 'attention_items') =>
      rows.reduce((total, row) => total + row[field], 0)
    return {
      success: true,
      runtime_enabled: true,
      vendors: [...stores.values()],
      access: {
        can_manage_connections: canManage(),
        is_platform_operator: currentSession.role === 'super_admin',
      },
      summary: { recent_orders: orders.length, low_stock: low.length, payouts: payouts.length },
      attention_items: attention,
      recent_orders: orders,
      low_stock: low,
      payouts,
      routine_suggestions: store.connected ? ROUTINES : [],
      cross_vendor_summary: {
        enabled: connectedStores.length > 1,
        totals: {
          connected_vendors: connectedStores.length,
          recent_orders: sumField('recent_orders'),
          low_stock: sumField('low_stock'),
          attention_items: sumField('attention_items'),
        },
        vendors: rows,
      },
      warnings: [],
    }
  })

  world.on('POST /integrations/commerce/:vendor/connect', ({ params, json }) => {
    requireStoreManager()
    const store = getOnlineStoreOrThrow(params.vendor)
    const input = json<Record<string, string>>()
    // True if each set of keys has at least one gap, so one complete set is enough. For Shopify,
    // an `access_token` alone passes: the first set has gaps, but the second has none.
    const missing = REQUIRED_FIELDS[store.vendor].every((keys) =>
      keys.some((key) => !input[key]?.trim()),
    )
    const address = input['store_url'] ?? input['shop_domain'] ?? ''
    if (!address.trim() || missing)
      throw refuse(422, 'Enter the store’s address and its complete keys.')
    // Only WooCommerce is addressed by a full URL. Shopify has a bare domain, such as the one in
    // `STORES`, so it can't be held to this rule.
    if (store.vendor === 'woocommerce' && !address.startsWith('https://'))
      throw refuse(422, 'The store must be reachable over HTTPS.')
    // Comes after all checks, so a refused request leaves the store as it was. The address goes
    // into the field that belongs to the vendor.
    Object.assign(store, {
      connected: true,
      status: 'connected',
      last_error: null,
      synced_at: new Date().toISOString(),
      [store.vendor === 'woocommerce' ? 'store_url' : 'shop_domain']: address.trim(),
    })
    return { success: true, message: `${store.display_name} connection verified.` }
  })
  world.on('POST /integrations/commerce/:vendor/disconnect', ({ params }) => {
    requireStoreManager()
    const store = getOnlineStoreOrThrow(params.vendor)
    // The address and the store's data stay, so connecting again brings back the same orders,
    // including refunds made before.
    Object.assign(store, { connected: false, status: null })
    return { success: true, message: `${store.display_name} disconnected.` }
  })

  world.use(dashboard).registerSection('commerce', () => {
    // Approved items still have to be bought, so they count as well. The figures must agree with
    // the summary of the shopping list, which a test compares with them.
    const pendingItems = world
      .use(supplies)
      .getVisibleItems()
      .filter(({ status }) => status === 'needed' || status === 'approved')
    // An item without an estimated cost counts as 0 in the total, but still as pending.
    return {
      purchasing: {
        pending: pendingItems.length,
        urgent: pendingItems.filter(({ priority }) => priority === 'urgent').length,
        estimated_total: pendingItems.reduce((sum, item) => sum + (item.estimated_cost ?? 0), 0),
      },
      connected_vendors: [...stores.values()]
        .filter(({ connected }) => connected)
        .map(({ vendor, display_name, last_error, synced_at }) => ({
          vendor_key: vendor,
          name: display_name,
          needs_attention: last_error !== null,
          last_synced_at: synced_at,
        })),
      actions: { commerce_desk: true, purchasing: true },
    }
  })

  return {
    getStores: () => [...stores.values()],
    getFacts: getStoreDataIfConnected,
    // Expects an order from `getFacts`, since a copy would leave the dashboard unchanged. The ID
    // is converted because the attention list has it as text: 1187 is "1187" there.
    markRefunded(order: Order) {
      order.financial_status = 'refunded'
      removeFromAttentionList(String(order.id))
    },
    setStock(item: StockItem, available: number) {
      item.available = available
      // The new number is stored either way. With 6 pieces, GG-5 stays on both lists. With 10 or
      // more it leaves them.
      if (available < SUFFICIENT_STOCK) return
      for (const facts of Object.values(factsByStore))
        facts.low = facts.low.filter(({ id }) => id !== item.id)
      removeFromAttentionList(item.id)
    },
  }
}

/**
 * For each online store, the API keys that are needed to connect it. One of the sets has to be
 * complete.
 */
const REQUIRED_FIELDS: Record<Store['vendor'], string[][]> = {
  shopify: [['client_id', 'client_secret'], ['access_token']],
  woocommerce: [['consumer_key', 'consumer_secret']],
}

/** An item runs low if fewer pieces than this are in stock. */
const SUFFICIENT_STOCK = 10

/**
 * Spread first in each store, so that the fields after it replace these defaults.
 */
const DEFAULT_FIELDS = {
  enabled: true,
  connected: false,
  status: null,
  shop_domain: null,
  store_url: null,
  location_id: null,
  server_url: null,
  last_error: null,
  connection_help: null,
  synced_at: null,
}

/**
 * Built once when the module loads, so the time of the last sync is worked out then and not for
 * each world.
 */
const STORES: Store[] = [
  {
    ...DEFAULT_FIELDS,
    vendor: 'shopify',
    display_name: 'Shopify',
    connected: true,
    status: 'connected',
    shop_domain: 'brightwater-guards.myshopify.com',
    synced_at: dateTimeFromNow(0, '06:10'),
  },
  { ...DEFAULT_FIELDS, vendor: 'woocommerce', display_name: 'WooCommerce' },
]

interface Facts {
  /**
   * Kept apart from `orders` and `low`, so a refund or a new delivery has to update this list as
   * well.
   */
  attention: Attention[]
  orders: Order[]
  low: StockItem[]
  payouts: { id: string; title: string; amount: string; currency: string; status: string }[]
}

interface Attention {
  item_key: string
  kind: string
  severity: string
  title: string
  message: string
  resource_type: string
  /**
   * Text for all kinds of resources. It holds the ID of an order or of a stock item, and entries
   * are removed by it.
   */
  resource_id: string
}

export interface Order {
  id: number
  name: string
  /**
   * Text with two decimals, such as "74.00", so it has to be converted before any calculation.
   */
  total_price: string
  currency: string
  financial_status: string
  fulfillment_status: string
}

export interface StockItem {
  id: string
  title: string
  available: number
}

/**
 * One object for all disconnected stores in all worlds, so it must not be changed in place.
 */
const NO_FACTS: Facts = { attention: [], orders: [], low: [], payouts: [] }

/**
 * The ID is the name without its first character: "#1187" becomes 1187. Orders start out as paid,
 * and `markRefunded` changes that.
 */
const createSampleOrder = (name: string, total_price: string, fulfillment_status: string) => ({
  id: Number(name.slice(1)),
  name,
  total_price,
  currency: 'USD',
  financial_status: 'paid',
  fulfillment_status,
})

/**
 * Each `resource_id` must match the ID of an order or stock item below it, or the entry would stay
 * after the refund or the stock change. CL-2 is low on stock without having an entry.
 */
const FACTS: Record<Store['vendor'], Facts> = {
  shopify: {
    attention: [
      {
        item_key: 'refund-1187',
        kind: 'refund_or_return',
        severity: 'critical',
        title: 'A return is waiting for a refund',
        message: 'Order #1187: two gutter guards of the wrong width came back on Monday.',
        resource_type: 'order',
        resource_id: '1187',
      },
      {
        item_key: 'stock-gg-5',
        kind: 'low_stock',
        severity: 'warning',
        title: 'Gutter guard, 5 inch: 4 left',
        message: 'You sell about nine a week.',
        resource_type: 'inventory_item',
        resource_id: 'GG-5',
      },
    ],
    orders: [
      createSampleOrder('#1193', '148.00', 'unfulfilled'),
      createSampleOrder('#1192', '74.00', 'unfulfilled'),
      createSampleOrder('#1191', '222.00', 'fulfilled'),
      createSampleOrder('#1187', '74.00', 'returned'),
    ],
    low: [
      { id: 'GG-5', title: 'Gutter guard, 5 inch', available: 4 },
      { id: 'CL-2', title: 'Clips, bag of 20', available: 0 },
    ],
    payouts: [
      {
        id: 'po-88',
        title: 'Last week’s payout',
        amount: '412.60',
        currency: 'USD',
        status: 'paid',
      },
    ],
  },
  woocommerce: {
    attention: [],
    orders: [createSampleOrder('#31', '59.00', 'processing')],
    low: [],
    payouts: [],
  },
}

/**
 * The dashboard offers these only while the selected store is connected.
 */
const ROUTINES = [
  {
    key: 'low-stock',
    title: 'Low stock on Monday mornings',
    description: 'Shows you what will run out within a week.',
    prompt: 'Set up a routine that checks my store’s low stock every Monday at 8.',
  },
]
