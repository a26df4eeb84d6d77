import type { TableSort } from '../../../kit/ui/index.ts'
import { hasNoId, type RowKey, type RowListState, type RowRecord } from './rowState.ts'

/**
 * Returns the keys of all rows, sorted by their saved values. New rows come last. `numericFields`
 * are sorted as numbers, and all others as text.
 */
export function getSortedKeys<Row extends RowRecord>(
  { keys, rows }: RowListState<Row>,
  { by, dir }: TableSort,
  numericFields: readonly string[],
): RowKey[] {
  const hasId = (key: RowKey) => {
    const row = rows.get(key)
    return row !== undefined && !hasNoId(row)
  }
  const convertValue = numericFields.includes(by) ? toNumberOrZero : toLowerCaseText
  const direction = dir === 'asc' ? 1 : -1
  const sortedKeys = keys
    .filter(hasId)
    // Convert each value only once, because there can be thousands of rows.
    .map((key) => ({ key, value: convertValue(rows.get(key)?.saved[by as keyof Row] ?? '') }))
    .sort((a, b) => direction * compareValues(a.value, b.value))
    .map(({ key }) => key)
  return [...sortedKeys, ...keys.filter((key) => !hasId(key))]
}

const toNumberOrZero = (value: unknown) => Number.parseFloat(String(value)) || 0
const toLowerCaseText = (value: unknown) => String(value).toLowerCase()

const collator = new Intl.Collator()
const compareValues = (a: number | string, b: number | string) =>
  typeof a === 'number' && typeof b === 'number' ? a - b : collator.compare(String(a), String(b))
