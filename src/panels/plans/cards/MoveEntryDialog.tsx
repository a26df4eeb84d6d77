import { useState } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'
import {
  Button,
  DialogFooter,
  ErrorNotices,
  HintText,
  ModalDialog,
  SelectField,
} from '../../../kit/ui/index.ts'
import { getMoveRequestBuilder } from '../changes/nodeRequests.ts'
import { collectDescendantIds, findPlanNode, flattenPlanTree, getPlanNodeName } from '../nodes.ts'
import type { PlanNode } from '../treeRecords.ts'
import { getPlanTree, type OpenedPlan } from '../useOpenedPlan.ts'

interface MoveDialogProps {
  openedPlan: OpenedPlan
  node: PlanNode
  onClose: () => void
  toast: (text: string) => void
}

/**
 * Dialog for moving an entry, with everything nested inside it, to another section or entry of the
 * plan.
 */
export function MoveEntryDialog(props: MoveDialogProps) {
  const { openedPlan, onClose, toast } = props
  const tree = getPlanTree(openedPlan)
  // Use the latest version, because someone else may have moved the entry since the dialog was
  // opened.
  const node = findPlanNode(tree, props.node.id) ?? props.node
  /** Id of the section or entry that contains the entry. Empty at the top level. */
  const currentParentId = node.parent_id ?? ''
  /** Id of the section or entry to move it to. Empty for the top level. */
  const [newParentId, setNewParentId] = useState(currentParentId)
  const action = useActionRunner()
  const moveEntry = () =>
    action.run('move', async () => {
      await openedPlan.sendChange({
        retryKey: ['move node', node.id, newParentId],
        buildRequest: getMoveRequestBuilder(node.id, newParentId || null),
        errorMessage: 'This entry could not be moved.',
        conflictMessage: 'The plan changed. Review the destination and try Move again.',
        reloadErrorMessage: 'The plan could not be refreshed. Check your connection and try again.',
      })
      toast('Entry moved. Its saved content has been kept.')
      onClose()
    })
  return (
    <ModalDialog
      title={`Move “${getPlanNodeName(node)}”`}
      backdropCloses={false}
      busy={action.busy}
      onClose={onClose}
    >
      <SelectField
        label="Move to"
        value={newParentId}
        onChange={setNewParentId}
        disabled={action.busy}
        options={getDestinationOptions(tree, node)}
      />
      <HintText>
        Moves this entry and any entries inside it. Your text and saved details stay with it.
      </HintText>
      <ErrorNotices actionRunner={action} />
      <DialogFooter>
        <Button disabled={action.busy} onClick={onClose}>
          Cancel
        </Button>
        <Button
          tone="primary"
          busy={action.busy}
          disabled={newParentId === currentParentId}
          onClick={() => void moveEntry()}
        >
          {action.busy ? 'Moving…' : 'Move'}
        </Button>
      </DialogFooter>
    </ModalDialog>
  )
}

/** Returns the places to which an entry can be moved, and the one where it is now. */
function getDestinationOptions(tree: readonly PlanNode[], node: PlanNode) {
  const descendantIds = collectDescendantIds(node)
  const newParentOptions = flattenPlanTree(tree)
    .filter(({ id, kind, entry_type }) => {
      const canContainEntries = kind !== 'note' && entry_type !== 'log_entry'
      return canContainEntries && id !== node.id && !descendantIds.has(id)
    })
    .map(({ id, title }) => ({ value: id, label: title }))
  const topLevel = { value: '', label: 'Top level of this plan' }

  const currentParent = findPlanNode(tree, node.parent_id ?? '')
  if (currentParent?.entry_type !== 'log_entry') return [topLevel, ...newParentOptions]
  // Nothing can be moved into a log entry. But if the entry is already in one, the field needs an
  // option for the current location.
  const currentLocation = {
    value: currentParent.id,
    label: 'Current location (inside another entry)',
    disabled: true,
  }
  return [topLevel, currentLocation, ...newParentOptions]
}
