import { IconButton } from '../../../kit/ui/index.ts'
import type { RowKey, Stored } from './rowState.ts'
import { isNewOrEdited } from './unsavedInput.ts'
import type { Rows } from './createRowsStore.ts'
import { getRowNameElementId } from './RowName.tsx'
import { saveRowIfValid } from './saveRowIfValid.ts'
import { useRowState } from './useEditableRows.ts'

interface RowActionsProps<Row extends Stored> {
  rows: Rows<Row>
  row: RowKey
}

/** Buttons that save and delete one row of an editable list, such as a product. */
export function RowActions<Row extends Stored>({ rows, row }: RowActionsProps<Row>) {
  const isSaving = useRowState(rows, row, ({ saving }) => saving)
  const isRemoving = useRowState(rows, row, ({ removing }) => removing)
  const hasUnsavedChanges = useRowState(rows, row, isNewOrEdited)
  const labelProps = { 'aria-describedby': getRowNameElementId(row) }
  return (
    <>
      <IconButton
        {...labelProps}
        type="submit"
        icon="save"
        className="qv-row-save"
        label={isSaving ? 'Saving row' : 'Save row'}
        busy={isSaving}
        // With unsaved changes, the buttons are visible even if the pointer isn't over the row.
        data-qv-stays={hasUnsavedChanges ? '' : undefined}
        onClick={() => saveRowIfValid(rows, row)}
      />
      <IconButton
        {...labelProps}
        icon="delete"
        label="Delete row"
        busy={isRemoving}
        onClick={() => void rows.remove(row)}
      />
    </>
  )
}
