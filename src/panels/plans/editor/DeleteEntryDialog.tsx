/*
 * Asks the user to confirm, then sends the removal of one entry as a change to the plan. The same
 * action runner runs the request and is handed to the confirmation dialog, which therefore has
 * access to its state. The caller learns of a successful deletion through a callback of its own.
 */
import { useActionRunner } from '../../../kit/data/index.ts'
import { DeleteConfirmationDialog } from '../cards/DeleteConfirmationDialog.tsx'
import { componentLabel } from '../componentLabels.ts'
import { findPlanNode, getNestedEntriesWarning } from '../nodes.ts'
import type { PlanItem } from '../entryRecords.ts'
import { getPlanTree, type OpenedPlan } from '../useOpenedPlan.ts'
import { getEntryRequestBuilders } from '../changes/getEntryRequestBuilders.ts'

interface DeleteEntryDialogProps {
  openedPlan: OpenedPlan
  item: PlanItem
  onClose: () => void
  onDeleted: () => void
}

/**
 * Asks for confirmation before deleting the entry that is open in the editor. `DeleteNodeDialog` does
 * this in the list of entries.
 */
export function DeleteEntryDialog({
  openedPlan,
  item,
  onClose,
  onDeleted,
}: DeleteEntryDialogProps) {
  const { plan, sendChange } = openedPlan
  const action = useActionRunner()
  // An entry without a node_uuid isn't looked up in the tree, so its dialog has no warning about
  // nested entries.
  const node = item.node_uuid ? findPlanNode(getPlanTree(openedPlan), item.node_uuid) : null
  const deleteEntry = () =>
    action.run('delete', item.title, async () => {
      await sendChange({
        retryKey: ['delete item', item.id],
        buildRequest: getEntryRequestBuilders(plan, item).remove(item),
        errorMessage: 'Failed to delete item',
      })
      // Reached only if the request succeeded. A rejection skips it, so the caller doesn't close
      // its editor.
      onDeleted()
    })
  return (
    <DeleteConfirmationDialog
      title={`Delete "${item.title}"?`}
      confirmLabel="Delete Entry"
      action={action}
      onConfirm={() => void deleteEntry()}
      onClose={onClose}
    >
      <p>
        This removes the item and its {componentLabel(plan, item, { isPlural: true }).toLowerCase()}{' '}
        and supplies from the plan. {node && getNestedEntriesWarning(node)}
        Linked calendar events, reminders, and documents are not touched.
      </p>
    </DeleteConfirmationDialog>
  )
}
