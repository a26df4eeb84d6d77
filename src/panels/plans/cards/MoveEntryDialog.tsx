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
import { collectDescendantIds, findPlanNode, flattenPlanTree } from '../nodes.ts'
import type { PlanNode } from '../records.ts'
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
  const [destination, setDestination] = useState(currentParentId)
  const action = useActionRunner()
  const descendantIds = collectDescendantIds(node)
  const parent = findPlanNode(tree, currentParentId)
  const destinations = flattenPlanTree(tree)
    .filter(({ id, kind, entry_type }) => {
      const canContainEntries = kind !== 'note' && entry_type !== 'log_entry'
      return canContainEntries && id !== node.id && !descendantIds.has(id)
    })
    .map(({ id, title }) => ({ value: id, label: title }))
  const moveEntry = () =>
    action.run('move', async () => {
      await openedPlan.sendChange({
        retryKey: ['move node', node.id, destination],
        buildRequest: getMoveRequestBuilder(node.id, destination || null),
        errorMessage: 'This entry could not be moved.',
        conflictMessage: 'The plan changed. Review the destination and try Move again.',
        reloadErrorMessage: 'The plan could not be refreshed. Check your connection and try again.',
      })
      toast('Entry moved. Its saved content has been kept.')
      onClose()
    })
  return (
    <ModalDialog
      title={`Move “${node.title || node.body}”`}
      backdropCloses={false}
      busy={action.busy}
      onClose={onClose}
    >
      <SelectField
        label="Move to"
        value={destination}
        onChange={setDestination}
        disabled={action.busy}
        options={[
          { value: '', label: 'Top level of this plan' },
          // Nothing can be moved into a log entry. If the entry is already in one, list it anyway, so
          // that the field can show the current location.
          ...(parent?.entry_type === 'log_entry'
            ? [
                {
                  value: parent.id,
                  label: 'Current location (inside another entry)',
                  disabled: true,
                },
              ]
            : []),
          ...destinations,
        ]}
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
          disabled={destination === currentParentId}
          onClick={() => void moveEntry()}
        >
          {action.busy ? 'Moving…' : 'Move'}
        </Button>
      </DialogFooter>
    </ModalDialog>
  )
}
