import { getChangedFields } from '../../../kit/data/changedFields.ts'
import type { TableSort } from '../../../kit/ui/index.ts'

/**
 * A record that is edited as a row of a list, such as a product. Its id is 0 until it has been
 * saved. The service also returns some saved records without an id: see `getIdOrContent`.
 */
export interface Stored {
  id: number
}

/** Identifies a row on the client. It stays the same when the row is saved, moved or reloaded. */
export type RowKey = number

export interface RowState<Row> {
  /** The saved values, or the initial ones of a new row. */
  saved: Row
  /** The fields that the user has changed since then. */
  input: Partial<Row>
  saving: boolean
  removing: boolean
  /** Why the row couldn't be saved or deleted. */
  error: string | null
}

export interface RowsState<Row> {
  /** Keys of all rows, in display order. */
  keys: readonly RowKey[]
  rows: ReadonlyMap<RowKey, RowState<Row>>
  sort: TableSort | null
  /**
   * Number of changes to the rows, except for typing. Expensive selectors can cache their results
   * until it changes.
   */
  cacheVersion: number
}

/**
 * Empty object that rows without unsaved input share, so that `hasUnsavedInput` can recognize them
 * without comparing any values. Other empty objects also work, but take longer.
 */
export const NO_INPUT = {}

/**
 * Removes input from a row if it equals the saved value, because it would hide later changes by
 * colleagues. All input is kept while the row is being saved.
 */
export function dropUnchangedInput<Row extends Stored>(row: RowState<Row>): RowState<Row> {
  if (row.saving) return row
  const input = getChangedFields(row.input, row.saved)
  const count = Object.keys(input).length
  if (count === Object.keys(row.input).length) return row
  return { ...row, input: count > 0 ? input : NO_INPUT }
}

/**
 * Returns the values of a row as they are displayed: the saved ones, overwritten with unsaved
 * input.
 */
export const getCurrentRow = <Row extends Stored>({ saved, input }: RowState<Row>): Row => ({
  ...saved,
  ...input,
})

export const isNew = <Row extends Stored>({ saved }: RowState<Row>): boolean => !saved.id

/** Returns what identifies a row: its id, or its content if the service lists it without an id. */
export const getIdOrContent = <Row extends Stored>(row: Row): number | string =>
  row.id || JSON.stringify(row)

/** Returns one field of a row, including unsaved input. */
export const getCurrentValue = <Row extends Stored, Name extends keyof Row>(
  { saved, input }: RowState<Row>,
  name: Name,
): Row[Name] => (name in input ? (input as Row)[name] : saved[name])

/**
 * Returns whether a row has unsaved input. This runs for thousands of rows after every keystroke,
 * so rows without any input skip the comparison.
 */
export const hasUnsavedInput = <Row extends Stored>({ saved, input }: RowState<Row>): boolean =>
  input !== NO_INPUT && Object.keys(getChangedFields(input, saved)).length > 0

/** Returns whether the row is new or has unsaved input. */
export const isNewOrEdited = <Row extends Stored>(row: RowState<Row>): boolean =>
  isNew(row) || hasUnsavedInput(row)

export function hasMatchingRow<Row>(
  { rows }: RowsState<Row>,
  test: (row: RowState<Row>) => boolean,
): boolean {
  for (const row of rows.values()) if (test(row)) return true
  return false
}
