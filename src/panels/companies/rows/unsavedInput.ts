import { getChangedFields } from '../../../kit/data/changedFields.ts'
import { hasNoId, type RowState, type RowRecord } from './rowState.ts'

/**
 * The input of all rows into which the user hasn't typed. They share this object, so that
 * `hasUnsavedInput` recognizes it without comparing any values.
 */
export const NO_INPUT = {}

/**
 * Returns whether a row has unsaved input. This runs for thousands of rows after every keystroke,
 * so rows without any input skip the comparison.
 */
export const hasUnsavedInput = <Row extends RowRecord>({ saved, input }: RowState<Row>): boolean =>
  input !== NO_INPUT && Object.keys(getChangedFields(input, saved)).length > 0

/** Returns whether the row has unsaved input or no id yet. */
export const isNewOrEdited = <Row extends RowRecord>(row: RowState<Row>): boolean =>
  hasNoId(row) || hasUnsavedInput(row)

/**
 * Removes input from a row if it equals the saved value, because it would hide later changes by
 * colleagues. All input is kept while the row is being saved.
 */
export function dropUnchangedInput<Row extends RowRecord>(row: RowState<Row>): RowState<Row> {
  if (row.saving) return row
  const input = getChangedFields(row.input, row.saved)
  const changedFieldCount = Object.keys(input).length
  const hasUnchangedInput = changedFieldCount < Object.keys(row.input).length
  if (!hasUnchangedInput) return row
  return { ...row, input: changedFieldCount > 0 ? input : NO_INPUT }
}
