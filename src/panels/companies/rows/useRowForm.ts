import type { FormEvent } from 'react'
import { showIncompleteFieldError } from '../../../kit/data/showIncompleteFieldError.ts'
import { getCurrentRow, hasNoId, type RowKey, type RowRecord } from './rowState.ts'
import { isNewOrEdited } from './unsavedInput.ts'
import type { EditableRows } from './createEditableRows.ts'
import { useRowState } from './useEditableRows.ts'

/**
 * Returns one row of an editable list as a form:
 * `<TextField label="Name" {...form.field('name')} />`. Returns null if the row was removed. The
 * assistant knows the fields by names that start with `fieldPrefix`, such as "service.name".
 */
export function useRowForm<Row extends RowRecord>(
  rows: EditableRows<Row>,
  rowKey: RowKey,
  fieldPrefix: string,
) {
  const row = useRowState(rows, rowKey, (state) => state)
  if (!row) return null
  const values = getCurrentRow(row)
  return {
    /** Whether the row has no id yet. */
    isNew: hasNoId(row),
    saving: row.saving,
    removing: row.removing,
    values,
    /**
     * Returns the `onSubmit` of the form element, which saves the row. `onSaved` isn't called if the
     * user has typed more during the save.
     */
    createSubmitHandler: (onSaved: () => void) => async (event: FormEvent) => {
      event.preventDefault()
      if (showIncompleteFieldError(event.currentTarget.querySelectorAll('input'))) return
      const isSaved = await rows.save(rowKey)
      const latest = rows.find(rowKey)
      if (isSaved && latest && !isNewOrEdited(latest)) onSaved()
    },
    field: <Name extends keyof Row & string>(name: Name) => ({
      assistantFieldName: `${fieldPrefix}.${name}`,
      value: values[name],
      onChange: (value: Row[Name]) => rows.changeField(rowKey, name, value),
    }),
  }
}
