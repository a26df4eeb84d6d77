import type { TableSort } from '../../../kit/ui/index.ts'
import { hasNoId, type RowKey, type RowsState, type Stored } from './rowState.ts'

/**
 * Returns the keys of all rows, sorted by their saved values. New rows come last. `numericFields`
 * are sorted as numbers, and all others as text.
 */
export function getSortedKeys<Row extends Stored>(
  { keys, rows }: RowsState<Row>,
  { by, dir }: TableSort,
  numericFields: readonly string[],
): RowKey[] {
  const isNumeric = numericFields.includes(by)
  const entries = keys.map((key) => {
    const row = rows.get(key)
    const value = row?.saved[by as keyof Row]
    return {
      key,
      isNew: !row || hasNoId(row),
      number: isNumeric ? Number.parseFloat(String(value)) || 0 : 0,
      text: isNumeric ? '' : String(value ?? '').toLowerCase(),
    }
  })
  const direction = dir === 'asc' ? 1 : -1
  const savedEntries = entries
    .filter((entry) => !entry.isNew)
    .sort((a, b) => direction * (a.number - b.number || collator.compare(a.text, b.text)))
  return [...savedEntries, ...entries.filter((entry) => entry.isNew)].map(({ key }) => key)
}

const collator = new Intl.Collator()
