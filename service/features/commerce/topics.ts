/*
 * Answers chat questions about online stores, and lets the user refund an order or correct a stock
 * count from the chat. The topics turn the current store facts into plain entries whenever they
 * are asked, so the lists hold no state of their own. An act starts from such an entry, finds the
 * full record again by its id, and describes the change in a yes/no question. The write to the
 * commerce store sits in the callback of that question, so it waits for the user’s yes. Both acts
 * then return a text with events that open the desk panel and announce the change.
 */
import { formatMoney } from '../../../src/lib/money.ts'
import { formatCountWithNoun, titleCaseKey } from '../../../src/lib/text.ts'
import type { Turn } from '../../assistant/answer.ts'
import { createResourceChangedEvent, createOpenPanelEvent } from '../../assistant/events.ts'
import { askForDetails, addYesNoQuestion } from '../../assistant/next.ts'
import type { Entry, Topic } from '../../assistant/topics.ts'
import type { World } from '../../world/world.ts'
import commerce, { type Order, type StockItem } from './stores.ts'

/**
 * Puts the store’s name next to its facts, so callers can flatten the lists of several stores and
 * still say where an entry belongs. The connection isn’t checked here: a disconnected store
 * contributes whatever getFacts returns for it.
 */
const getFactsOfAllStores = (world: World) => {
  const { getStores, getFacts } = world.use(commerce)
  return getStores().map((store) => ({ store: store.display_name, ...getFacts(store) }))
}

const desk = { from: ['Shopify'], panel: 'commerce_desk' }

/**
 * The act handlers are function declarations because this array reads them while the module loads.
 * The arrow constants further down, such as createOrderEntry, are first needed when entries runs,
 * after they have been initialized.
 */
export const topics: readonly Topic[] = [
  {
    ...desk,
    called: 'store alerts',
    pattern: /\battention\b/i,
    example: 'What needs attention in Shopify?',
    // The suggested sentences have to keep matching the topics below: “refund Shopify order 7”
    // contains “order” and “refund”, and “adjust Shopify item 7” contains “item” and “adjust”. A
    // resource type other than order gets the stock sentence.
    entries: (world) =>
      getFactsOfAllStores(world).flatMap(({ store, attention }) =>
        attention.map(({ item_key, kind, title, message, resource_type, resource_id }) => ({
          id: item_key,
          title,
          is: [titleCaseKey(kind).toLowerCase(), store],
          needs: message,
          next:
            resource_type === 'order'
              ? `Say “refund Shopify order ${resource_id}” to see a preview first.`
              : `Say “adjust Shopify item ${resource_id}” once you’ve restocked.`,
        })),
      ),
  },
  {
    ...desk,
    called: 'orders',
    pattern: /\borders?\b(?! \w+ing)|\bwe sell\b/i,
    states: ['unfulfilled', 'fulfilled', 'returned', 'refunded'],
    entries: (world) =>
      getFactsOfAllStores(world).flatMap(({ store, orders }) =>
        orders.map((it) => createOrderEntry(it, store)),
      ),
    acts: [{ pattern: /\brefund\b/i, answer: proposeRefund }],
  },
  {
    ...desk,
    called: 'low-stock items',
    pattern: /\b(?:(?:re)?stock|inventory|products?(?: by sku)?|item|low on|runs? low)\b/i,
    // An item with 0 available is “sold out” and has no further note; one with 3 is “low” and
    // needs “Only 3 left.” The id is also what the user sees as the SKU.
    entries: (world) =>
      getFactsOfAllStores(world).flatMap(({ store, low }) =>
        low.map(({ id, title, available }) => ({
          id,
          title,
          is: [available === 0 ? 'sold out' : 'low', store],
          needs: available > 0 ? `Only ${available} left.` : null,
          facts: { SKU: id },
        })),
      ),
    acts: [{ pattern: /\badjust(?:ment)?\b|\brestock\b/i, answer: askForStockCount }],
  },
  {
    ...desk,
    called: 'payouts',
    pattern: /\bpayouts?\b/i,
    entries: (world) =>
      getFactsOfAllStores(world).flatMap(({ store, payouts }) =>
        payouts.map(({ id, title, amount, currency, status }) => ({
          id,
          title,
          is: [status, store],
          facts: { Amount: formatMoney(amount, { currency }) },
        })),
      ),
  },
  {
    called: 'stores',
    from: ['Shopify', 'WooCommerce'],
    pattern: /\b(?:online |commerce )?stores?\b|\b(?:shopify|woocommerce) connected\b/i,
    panel: 'commerce_desk',
    example: 'Summarize our online stores',
    entries(world) {
      const { getStores, getFacts } = world.use(commerce)
      return getStores().map((store) => {
        // The facts are read for each store, but their counts are shown only if it is connected. A
        // disconnected store stays in the list, so the user can still see its last error.
        const { orders, low, payouts, attention } = getFacts(store)
        return {
          id: store.vendor,
          title: store.display_name,
          is: [store.connected ? 'connected' : 'not connected', store.display_name],
          facts: store.connected
            ? {
                Orders: formatCountWithNoun(orders.length, 'recent order'),
                Stock: formatCountWithNoun(low.length, 'low-stock item'),
                Payouts: formatCountWithNoun(payouts.length, 'payout'),
                Attention: formatCountWithNoun(attention.length, 'alert'),
              }
            : {},
          needs: store.last_error,
        }
      })
    },
  },
]

/**
 * The total is converted for money.amount, while formatMoney gets it as it is stored.
 */
const createOrderEntry = (
  { id, name, total_price, currency, ...order }: Order,
  store: string,
): Entry => ({
  id,
  title: `Order ${name}`,
  is: [order.fulfillment_status, order.financial_status, store],
  money: { amount: Number(total_price), currency },
  facts: { Total: formatMoney(total_price, { currency }), Payment: order.financial_status },
  needs: order.fulfillment_status === 'unfulfilled' ? 'Needs to be shipped.' : null,
})

const PREVIEW_NOTE = 'Nothing has changed yet.'

function proposeRefund({ world }: Turn, { id }: Entry) {
  const order = getFactsOfAllStores(world)
    .flatMap(({ orders }) => orders)
    .find((it) => it.id === id)
  if (!order) return null
  const { name, total_price, currency, fulfillment_status: state, financial_status } = order
  const sum = formatMoney(total_price, { currency })
  // Tested before the question is built, so an order that was already refunded isn’t offered for a
  // refund again.
  if (financial_status === 'refunded') return { text: `Order ${name} has already been refunded.` }
  return addYesNoQuestion(
    {
      text: `**Order ${name}** is ${state}, and was paid with ${sum}. The refund would be **${sum}**. ${PREVIEW_NOTE}`,
    },
    'Should I go ahead?',
    (turn) => {
      // Works with the order and the sum from the preview; neither is looked up again after the
      // yes.
      turn.world.use(commerce).markRefunded(order)
      return createStoreChangedAnswer(turn, `Order ${name} is refunded: ${sum}.`)
    },
  )
}

/**
 * Searches the low-stock lists alone, so an item that has left them since its entry was made gives
 * null.
 */
function askForStockCount({ world }: Turn, { id }: Entry) {
  const item = getFactsOfAllStores(world)
    .flatMap(({ low }) => low)
    .find((it) => it.id === id)
  return item
    ? askForDetails([`how many of “${item.title}” are there now`], createStockCountHandler(item))
    : null
}

/**
 * Keeps the item in a closure while the user is asked for the number. An unusable reply gets a new
 * handler for the same item, so the item isn’t lost between tries.
 */
const createStockCountHandler = (item: StockItem) => (_turn: Turn, words: string) => {
  // Takes the first run of digits: “about 12 left” gives 12. Without digits, exec returns null and
  // Number(undefined) is NaN, which fails the check below.
  const available = Number(/\d+/.exec(words)?.[0])
  if (!available)
    return askForDetails(
      ['how many are there (please enter a number)'],
      createStockCountHandler(item),
    )
  return addYesNoQuestion(
    {
      text: `The stock of **${item.title}** would change from ${item.available} to **${available}**. ${PREVIEW_NOTE}`,
    },
    'Should I go ahead?',
    (turn) => {
      turn.world.use(commerce).setStock(item, available)
      return createStoreChangedAnswer(turn, `There are ${available} of “${item.title}” now.`)
    },
  )
}

const createStoreChangedAnswer = (turn: Turn, text: string) => ({
  text,
  events: [createOpenPanelEvent(turn, 'commerce_desk'), createResourceChangedEvent('commerce', 0)],
})
