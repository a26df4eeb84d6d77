import type { FormEvent } from 'react'
import { showIncompleteFieldError } from '../../../kit/data/showIncompleteFieldError.ts'
import { getCurrentRow, type RowKey, type Stored } from './rowState.ts'
import { isNewOrEdited } from './unsavedInput.ts'
import type { Rows } from './createRowsStore.ts'
import { useRowState } from './useEditableRows.ts'

/**
 * Returns one row of an editable list as a form:
 * `<TextField label="Name" {...row.field('name')} />`. Returns null if the row was removed. The
 * assistant knows the fields by names that start with `fieldPrefix`, such as "service.name".
 */
export function useRowForm<Row extends Stored>(rows: Rows<Row>, key: RowKey, fieldPrefix: string) {
  const row = useRowState(rows, key, (state) => state)
  if (!row) return null
  const values = getCurrentRow(row)
  return {
    ...row,
    values,
    /**
     * Returns a submit handler that saves the row: `<form onSubmit={row.submit(onSaved)}>`.
     * `onSaved` isn't called if the user has typed more during the save.
     */
    submit: (onSaved: () => void) => async (event: FormEvent) => {
      event.preventDefault()
      if (showIncompleteFieldError(event.currentTarget.querySelectorAll('input'))) return
      const isSaved = await rows.save(key)
      const latest = rows.find(key)
      if (isSaved && latest && !isNewOrEdited(latest)) onSaved()
    },
    field: <Name extends keyof Row & string>(name: Name) => ({
      assistantFieldName: `${fieldPrefix}.${name}`,
      value: values[name],
      onChange(value: Row[Name]) {
        const part: Partial<Row> = {}
        part[name] = value
        rows.change(key, part)
      },
    }),
  }
}
