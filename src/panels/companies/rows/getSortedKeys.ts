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
  const isNewRow = (key: RowKey) => {
    const row = rows.get(key)
    return !row || hasNoId(row)
  }
  const getSavedValue = (key: RowKey) => rows.get(key)?.saved[by as keyof Row] ?? ''
  const compareValues = numericFields.includes(by) ? compareAsNumbers : compareAsTexts
  const direction = dir === 'asc' ? 1 : -1
  const sortedKeys = keys
    .filter((key) => !isNewRow(key))
    .sort((a, b) => direction * compareValues(getSavedValue(a), getSavedValue(b)))
  return [...sortedKeys, ...keys.filter(isNewRow)]
}

const compareAsNumbers = (a: unknown, b: unknown) => toNumberOrZero(a) - toNumberOrZero(b)
const toNumberOrZero = (value: unknown) => Number.parseFloat(String(value)) || 0

const collator = new Intl.Collator()
const compareAsTexts = (a: unknown, b: unknown) =>
  collator.compare(toLowerCaseText(a), toLowerCaseText(b))
const toLowerCaseText = (value: unknown) => String(value).toLowerCase()
