import { IconButton } from '../../../kit/ui/index.ts'
import type { RowKey, RowRecord } from './rowState.ts'
import { isNewOrEdited } from './unsavedInput.ts'
import type { EditableRows } from './createEditableRows.ts'
import { getRowNameElementId } from './RowName.tsx'
import { saveRowIfValid } from './saveRowIfValid.ts'
import { useRowState } from './useEditableRows.ts'

interface RowActionsProps<Row extends RowRecord> {
  rows: EditableRows<Row>
  rowKey: RowKey
}

/** Buttons that save and delete one row of an editable list, such as a product. */
export function RowActions<Row extends RowRecord>({ rows, rowKey }: RowActionsProps<Row>) {
  const isSaving = useRowState(rows, rowKey, ({ saving }) => saving)
  const isRemoving = useRowState(rows, rowKey, ({ removing }) => removing)
  const hasUnsavedChanges = useRowState(rows, rowKey, isNewOrEdited)
  const labelProps = { 'aria-describedby': getRowNameElementId(rowKey) }
  return (
    <>
      <IconButton
        {...labelProps}
        // Submit buttons can be clicked again while they are busy.
        type="submit"
        icon="save"
        className="qv-row-save"
        label={isSaving ? 'Saving row' : 'Save row'}
        busy={isSaving}
        // With unsaved changes, the buttons are visible even if the pointer isn't over the row.
        data-qv-stays={hasUnsavedChanges ? '' : undefined}
        onClick={() => saveRowIfValid(rows, rowKey)}
      />
      <IconButton
        {...labelProps}
        icon="delete"
        label="Delete row"
        busy={isRemoving}
        onClick={() => void rows.remove(rowKey)}
      />
    </>
  )
}
