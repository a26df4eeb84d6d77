import { plainSigns, readNumber } from '../../../../lib/numbers.ts'
import type { BlockConfig, DocumentBlock, LineItem, TierOption } from '../records.ts'

/** Which of a section's lists a line belongs to: the only one, or that of an option. */
export type ListAt = number | null

const TIER_NAMES = ['Good', 'Better', 'Best']

export const emptyTiers = (): TierOption[] =>
  TIER_NAMES.map((name) => ({ name, items: [], recommended: false }))

export const itemsOf = ({ config }: DocumentBlock): LineItem[] => config?.items ?? []

/** Those that the card shows: a section without options has three empty ones. */
export function tiersOf(block: DocumentBlock): TierOption[] {
  const { options = [] } = block.config ?? {}
  return options.length > 0 ? options : emptyTiers()
}

/** What is no number counts as nothing, and a missing quantity as one. */
export const amountOf = ({ price, qty }: LineItem): number => numberOf(price, 0) * numberOf(qty, 1)

/** Added as they are: cut to cents, the lines of a quote would come out differently in print. */
export const totalOf = (items: readonly LineItem[]): number =>
  items.reduce((sum, item) => sum + amountOf(item), 0)

export function numberOf(value: LineItem['qty'], missing: number): number {
  if (value === null || value === '') return missing
  const number = Number(value)
  return Number.isFinite(number) ? number : 0
}

/** The first pricing section with lines counts; the options never do. Null when there is none. */
export function subtotalOf(blocks: readonly DocumentBlock[]): number | null {
  for (const block of blocks) {
    if (block.block_type !== 'line_items') continue
    const items = itemsOf(block)
    if (items.length > 0) return totalOf(items)
  }
  return null
}

/** The number at the start of what was typed, from 0 on: "1,500 sq" is 1500. Otherwise null. */
export const readQuantity = (text: string): number | null =>
  readNumber(/^[\d.,\s]*/.exec(plainSigns(text))?.[0] ?? '')

/** The section's settings with one of its lists changed. */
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
 * Changes the line that was seen at this place, or removes it. Somebody else may have removed one above
 * it since, and the same product may stand there twice.
 */
export const changeLine =
  (seen: readonly LineItem[], place: number, change: (line: LineItem) => LineItem[]) =>
  (items: LineItem[]): LineItem[] => {
    const isNamesake = ({ name }: LineItem) => name === seen[place]?.name
    const line = items.filter(isNamesake)[seen.slice(0, place).filter(isNamesake).length]
    return items.flatMap((item) => (item === line ? change(item) : item))
  }
