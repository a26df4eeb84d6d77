import { useActionRunner } from '../../../kit/data/index.ts'
import { getNodeRemovalRequestBuilder } from '../changes/nodeRequests.ts'
import { getNestedEntriesWarning, getPlanNodeName } from '../nodes.ts'
import type { PlanNode } from '../treeRecords.ts'
import type { OpenedPlan } from '../useOpenedPlan.ts'
import { DeleteConfirmationDialog } from './DeleteConfirmationDialog.tsx'

interface DeleteNodeDialogProps {
  openedPlan: OpenedPlan
  /** The section or entry to delete. */
  node: PlanNode
  onClose: () => void
  toast: (text: string) => void
}

/**
 * Asks for confirmation before deleting a section or an entry in the list of a plan's entries, and
 * says how many nested entries are deleted with it.
 */
export function DeleteNodeDialog({ openedPlan, node, onClose, toast }: DeleteNodeDialogProps) {
  const action = useActionRunner()
  const { id, kind } = node
  const isSection = kind === 'section'
  const name = getPlanNodeName(node)
  const deleteNode = () =>
    action.run('delete', name, async () => {
      await openedPlan.sendChange({
        retryKey: ['delete node', id],
        buildRequest: getNodeRemovalRequestBuilder(id),
        errorMessage: 'Failed to delete the plan entry.',
      })
      toast(`Deleted “${name}” from the plan.`)
      onClose()
    })
  return (
    <DeleteConfirmationDialog
      title={`Delete “${name}”?`}
      confirmLabel={isSection ? 'Delete Section' : 'Delete Entry'}
      action={action}
      onConfirm={() => void deleteNode()}
      onClose={onClose}
    >
      <p>
        This removes the {isSection ? 'section' : 'entry'} from your plan.{' '}
        {getNestedEntriesWarning(node)}
        Linked calendar events, reminders, and documents are kept.
      </p>
    </DeleteConfirmationDialog>
  )
}
