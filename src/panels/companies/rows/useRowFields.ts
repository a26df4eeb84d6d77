import type { FormEvent } from 'react'
import { reportIncompleteField } from '../../../kit/data/reportIncompleteField.ts'
import { currentRow, isUnsaved, type RowKey, type Rows, type Stored } from './createRows.ts'
import { useRowState } from './useRows.ts'

/**
 * One row as a form: `<TextField label="Name" {...row.field('name')} />`. Null once it has gone.
 * `family` goes before the names under which the assistant reads the fields: "service.name".
 */
export function useRowFields<Row extends Stored>(rows: Rows<Row>, key: RowKey, family: string) {
  const row = useRowState(rows, key, (state) => state)
  if (!row) return null
  const values = currentRow(row)
  return {
    ...row,
    values,
    /** `<form onSubmit={row.submit(onSaved)}>`: whoever has typed on meanwhile keeps it open. */
    submit: (onSaved: () => void) => async (event: FormEvent) => {
      event.preventDefault()
      if (reportIncompleteField(event.currentTarget.querySelectorAll('input'))) return
      const isSaved = await rows.save(key)
      const latest = rows.find(key)
      if (isSaved && latest && !isUnsaved(latest)) onSaved()
    },
    field: <Name extends keyof Row & string>(name: Name) => ({
      field: `${family}.${name}`,
      value: values[name],
      onChange(value: Row[Name]) {
        const part: Partial<Row> = {}
        part[name] = value
        rows.change(key, part)
      },
    }),
  }
}
