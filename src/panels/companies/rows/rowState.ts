import type { TableSort } from '../../../kit/ui/index.ts'

/**
 * A record that is edited as a row of a list, such as a product. Its id is 0 if it has none yet.
 */
export interface RowRecord {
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

export interface RowListState<Row> {
  /** Keys of all rows, in display order. */
  keys: readonly RowKey[]
  rows: ReadonlyMap<RowKey, RowState<Row>>
  sort: TableSort | null
  /**
   * Increases with every change to the rows, except for typing. Expensive selectors of saved values
   * cache their results for each version.
   */
  cacheVersion: number
}

/**
 * Returns the values of a row as they are displayed: the saved ones, overwritten with unsaved
 * input.
 */
export const getCurrentRow = <Row extends RowRecord>({ saved, input }: RowState<Row>): Row => ({
  ...saved,
  ...input,
})

/**
 * Returns whether the row has no id. That's the case for new rows until they are saved, but also for
 * some saved rows, which the service lists without an id.
 */
export const hasNoId = <Row extends RowRecord>({ saved }: RowState<Row>): boolean => !saved.id

/** Returns what identifies a row: its id, or its content if the service lists it without an id. */
export const getIdOrContent = <Row extends RowRecord>(row: Row): number | string =>
  row.id || JSON.stringify(row)

/** Returns one field of a row, including unsaved input. */
export const getCurrentValue = <Row extends RowRecord, Name extends keyof Row>(
  { saved, input }: RowState<Row>,
  name: Name,
): Row[Name] => (name in input ? (input as Row)[name] : saved[name])

export function hasMatchingRow<Row>(
  { rows }: RowListState<Row>,
  test: (row: RowState<Row>) => boolean,
): boolean {
  for (const row of rows.values()) if (test(row)) return true
  return false
}
