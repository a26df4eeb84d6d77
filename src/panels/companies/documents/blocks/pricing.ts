import { plainSigns, readNumber } from '../../../../lib/numbers.ts'
import type { BlockConfig, DocumentBlock, LineItem, TierOption } from '../records.ts'

/** Index of the option that a line item belongs to. Null in sections with a single list. */
export type ListAt = number | null

const TIER_NAMES = ['Good', 'Better', 'Best']

export const emptyTiers = (): TierOption[] =>
  TIER_NAMES.map((name) => ({ name, items: [], recommended: false }))

export const itemsOf = ({ config }: DocumentBlock): LineItem[] => config?.items ?? []

/** Options of a section. One that doesn't have any yet gets three empty ones. */
export function tiersOf(block: DocumentBlock): TierOption[] {
  const { options = [] } = block.config ?? {}
  return options.length > 0 ? options : emptyTiers()
}

/** Price times quantity. An invalid price counts as 0, a missing quantity as 1. */
export const amountOf = ({ price, qty }: LineItem): number => numberOf(price, 0) * numberOf(qty, 1)

/** Don't round the line items to cents: the total would differ from the printed one. */
export const totalOf = (items: readonly LineItem[]): number =>
  items.reduce((sum, item) => sum + amountOf(item), 0)

export function numberOf(value: LineItem['qty'], missing: number): number {
  if (value === null || value === '') return missing
  const number = Number(value)
  return Number.isFinite(number) ? number : 0
}

/**
 * Total of the first pricing section with line items, or null if there is none. The options of Good
 * / Better / Best don't count.
 */
export function subtotalOf(blocks: readonly DocumentBlock[]): number | null {
  for (const block of blocks) {
    if (block.block_type !== 'line_items') continue
    const items = itemsOf(block)
    if (items.length > 0) return totalOf(items)
  }
  return null
}

/**
 * Parses the number at the start of the input: "1,500 sq" is 1500. Returns null if there is none.
 */
export const readQuantity = (text: string): number | null =>
  readNumber(/^[\d.,\s]*/.exec(plainSigns(text))?.[0] ?? '')

/** Returns the settings of a section with one of its lists changed. */
export function changeItems(
  block: DocumentBlock,
  at: ListAt,
  change: (items: LineItem[]) => LineItem[],
): BlockConfig {
  if (block.block_type !== 'tiered_options')
    return { ...block.config, items: change(itemsOf(block)) }
  const options = tiersOf(block).map((option, index) =>
    index === (at ?? 0) ? { ...option, items: change(option.items) } : option,
  )
  return { ...block.config, options }
}

/**
 * Changes or removes the line item that the user saw at this index. It's found by its name, because
 * a colleague may have removed items above it. If the name occurs several times, its order counts.
 */
export const changeLine =
  (seen: readonly LineItem[], place: number, change: (line: LineItem) => LineItem[]) =>
  (items: LineItem[]): LineItem[] => {
    const isNamesake = ({ name }: LineItem) => name === seen[place]?.name
    const line = items.filter(isNamesake)[seen.slice(0, place).filter(isNamesake).length]
    return items.flatMap((item) => (item === line ? change(item) : item))
  }
