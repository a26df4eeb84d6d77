import { useAction } from '../../../kit/data/index.ts'
import { DeleteDialog } from '../cards/DeleteDialog.tsx'
import { treeOf, whatGoesWith } from '../cards/dialogs.tsx'
import { componentLabel } from '../kinds.ts'
import { findPlanNode } from '../nodes.ts'
import type { PlanItem } from '../records.ts'
import type { OpenPlan } from '../usePlan.ts'
import { writerFor } from '../writes/writerFor.ts'

interface DeleteEntryDialogProps {
  open: OpenPlan
  item: PlanItem
  onClose: () => void
  onDeleted: () => void
}

export function DeleteEntryDialog({ open, item, onClose, onDeleted }: DeleteEntryDialogProps) {
  const { plan, send } = open
  const action = useAction()
  const node = item.node_uuid ? findPlanNode(treeOf(open), item.node_uuid) : null
  const remove = () =>
    action.run('delete', item.title, async () => {
      await send({
        sets: ['delete', item.id],
        write: writerFor(plan, item).remove(item),
        failed: 'Failed to delete item',
      })
      onDeleted()
    })
  return (
    <DeleteDialog
      title={`Delete "${item.title}"?`}
      confirm="Delete Entry"
      action={action}
      onConfirm={() => void remove()}
      onClose={onClose}
    >
      <p>
        This removes the item and its {componentLabel(plan, item, true).toLowerCase()} and supplies
        from the plan. {node && whatGoesWith(node)}
        Linked calendar events, reminders, and documents are not touched.
      </p>
    </DeleteDialog>
  )
}
