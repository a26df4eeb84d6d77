import { convertDigitsAndSignsToAscii, parseNumber } from '../../../../lib/numbers.ts'
import type { BlockConfig, DocumentBlock, LineItem, TierOption } from '../records.ts'

/**
 * A block can offer three price tiers: "Good", "Better" and "Best". This is the index of the tier
 * to which a line item belongs. Null in blocks with a single list of items.
 */
export type TierIndex = number | null

const TIER_NAMES = ['Good', 'Better', 'Best']

export const getEmptyPriceTiers = (): TierOption[] =>
  TIER_NAMES.map((name) => ({ name, items: [], recommended: false }))

export const getLineItems = ({ config }: DocumentBlock): LineItem[] => config?.items ?? []

/** Returns the price tiers of a block. If it has none yet, returns three empty ones. */
export function getPriceTiers({ config }: DocumentBlock): TierOption[] {
  const storedTiers = config?.options ?? []
  return storedTiers.length > 0 ? storedTiers : getEmptyPriceTiers()
}

/**
 * Returns the price of a line item times its quantity. An invalid price counts as 0, a missing
 * quantity as 1.
 */
export const getLineItemTotal = ({ price, qty }: LineItem): number =>
  toNumberOrDefaultIfBlank(price, 0) * toNumberOrDefaultIfBlank(qty, 1)

/**
 * Returns the total of several line items. Their amounts aren't rounded to cents before adding
 * them, because the total would then differ from the printed one.
 */
export const getItemsTotal = (items: readonly LineItem[]): number =>
  items.reduce((sum, item) => sum + getLineItemTotal(item), 0)

export function toNumberOrDefaultIfBlank(value: LineItem['qty'], defaultValue: number): number {
  if (value === null || value === '') return defaultValue
  const number = Number(value)
  return Number.isFinite(number) ? number : 0
}

/**
 * Returns the total of a document's first pricing block with line items, or null if there is none.
 * Blocks with price tiers don't count.
 */
export function getFirstItemListTotal(blocks: readonly DocumentBlock[]): number | null {
  for (const block of blocks) {
    if (block.block_type !== 'line_items') continue
    const items = getLineItems(block)
    if (items.length > 0) return getItemsTotal(items)
  }
  return null
}

/**
 * Returns the number at the start of a quantity that the user has typed: "1,500 sq" is 1500.
 * Returns null if there is none.
 */
export const parseQuantity = (text: string): number | null =>
  parseNumber(/^[\d.,\s]*/.exec(convertDigitsAndSignsToAscii(text))?.[0] ?? '')

/** Returns the `config` of a block with one of its lists of line items changed. */
export function changeItemsInConfig(
  block: DocumentBlock,
  tierIndex: TierIndex,
  changeItems: (items: LineItem[]) => LineItem[],
): BlockConfig {
  if (block.block_type !== 'tiered_options')
    return { ...block.config, items: changeItems(getLineItems(block)) }
  const tiers = getPriceTiers(block).map((tier, index) =>
    index === (tierIndex ?? 0) ? { ...tier, items: changeItems(tier.items) } : tier,
  )
  return { ...block.config, options: tiers }
}

/** A line item that the user sees. A colleague may have changed the list of items since. */
interface DisplayedItem {
  items: readonly LineItem[]
  index: number
  tierIndex: TierIndex
}

/** Returns the `config` of a block without this line item. */
export const removeItemFromConfig = (latestBlock: DocumentBlock, item: DisplayedItem) =>
  replaceItemInConfig(latestBlock, item, () => [])

/** Returns the `config` of a block with another quantity of this line item. */
export const changeQuantityInConfig = (
  latestBlock: DocumentBlock,
  item: DisplayedItem,
  qty: number,
) => replaceItemInConfig(latestBlock, item, (latestItem) => [{ ...latestItem, qty }])

const replaceItemInConfig = (
  latestBlock: DocumentBlock,
  { items, index, tierIndex }: DisplayedItem,
  change: (latestItem: LineItem) => LineItem[],
): BlockConfig =>
  changeItemsInConfig(latestBlock, tierIndex, (latestItems) =>
    replaceItem(latestItems, items, index, change),
  )

/**
 * Finds the line item that the user saw at this index in the latest list, and replaces it with the
 * result of `change`. An empty result removes the item.
 */
export function replaceItem(
  latestItems: readonly LineItem[],
  displayedItems: readonly LineItem[],
  index: number,
  change: (latestItem: LineItem) => LineItem[],
): LineItem[] {
  const latestItem = findLatestItem(latestItems, displayedItems, index)
  return latestItems.flatMap((item) => (item === latestItem ? change(item) : item))
}

/**
 * Finds the line item that the user saw at this index. Searches by name, because a colleague may
 * have removed items above it. If several items have the same name, their order counts.
 */
function findLatestItem(
  latestItems: readonly LineItem[],
  displayedItems: readonly LineItem[],
  index: number,
): LineItem | undefined {
  const displayedName = displayedItems[index]?.name
  const hasSameName = ({ name }: LineItem) => name === displayedName
  const sameNameCountAbove = displayedItems.slice(0, index).filter(hasSameName).length
  return latestItems.filter(hasSameName)[sameNameCountAbove]
}
