import { convertToAsciiDigits, parseNumber } from '../../../../lib/numbers.ts'
import type { BlockConfig, DocumentBlock, LineItem, TierOption } from '../records.ts'

/**
 * Index of the Good / Better / Best option that a line item belongs to. Null in sections with a
 * single list.
 */
export type TierIndex = number | null

const TIER_NAMES = ['Good', 'Better', 'Best']

export const createEmptyTiers = (): TierOption[] =>
  TIER_NAMES.map((name) => ({ name, items: [], recommended: false }))

export const getLineItems = ({ config }: DocumentBlock): LineItem[] => config?.items ?? []

/**
 * Returns the Good / Better / Best options of a section. If it has none yet, returns three empty
 * ones.
 */
export function getTiers(block: DocumentBlock): TierOption[] {
  const { options = [] } = block.config ?? {}
  return options.length > 0 ? options : createEmptyTiers()
}

/** Price times quantity. An invalid price counts as 0, a missing quantity as 1. */
export const getLineTotal = ({ price, qty }: LineItem): number =>
  toNumber(price, 0) * toNumber(qty, 1)

/**
 * Returns the total of several line items, based on their exact amounts. If each line item were
 * rounded to cents, the total would differ from the printed one.
 */
export const getItemsTotal = (items: readonly LineItem[]): number =>
  items.reduce((sum, item) => sum + getLineTotal(item), 0)

export function toNumber(value: LineItem['qty'], defaultValue: number): number {
  if (value === null || value === '') return defaultValue
  const number = Number(value)
  return Number.isFinite(number) ? number : 0
}

/**
 * Total of the first pricing section with line items, or null if there is none. The options of Good
 * / Better / Best don't count.
 */
export function getSubtotal(blocks: readonly DocumentBlock[]): number | null {
  for (const block of blocks) {
    if (block.block_type !== 'line_items') continue
    const items = getLineItems(block)
    if (items.length > 0) return getItemsTotal(items)
  }
  return null
}

/**
 * Parses the number at the start of the input: "1,500 sq" is 1500. Returns null if there is none.
 */
export const parseQuantity = (text: string): number | null =>
  parseNumber(/^[\d.,\s]*/.exec(convertToAsciiDigits(text))?.[0] ?? '')

/** Returns the `config` of a section with one of its lists of line items changed. */
export function getConfigWithChangedItems(
  block: DocumentBlock,
  tierIndex: TierIndex,
  change: (items: LineItem[]) => LineItem[],
): BlockConfig {
  if (block.block_type !== 'tiered_options')
    return { ...block.config, items: change(getLineItems(block)) }
  const options = getTiers(block).map((option, index) =>
    index === (tierIndex ?? 0) ? { ...option, items: change(option.items) } : option,
  )
  return { ...block.config, options }
}

/**
 * Changes or removes the line item that the user saw at this index. It's found by its name, because
 * a colleague may have removed items above it. If the name occurs several times, its order counts.
 */
export const getLineUpdater =
  (displayedItems: readonly LineItem[], index: number, change: (line: LineItem) => LineItem[]) =>
  (items: LineItem[]): LineItem[] => {
    const hasSameName = ({ name }: LineItem) => name === displayedItems[index]?.name
    const line =
      items.filter(hasSameName)[displayedItems.slice(0, index).filter(hasSameName).length]
    return items.flatMap((item) => (item === line ? change(item) : item))
  }
