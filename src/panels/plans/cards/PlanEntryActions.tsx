import type { Action } from '../../../kit/data/index.ts'
import {
  IconButton,
  Menu,
  useIsPhone,
  useToast,
  type SortableRecord,
} from '../../../kit/ui/index.ts'
import { getAttachTargetForPlanEntry } from '../attachments/requests.ts'
import { componentLabelForPlanType } from '../componentLabels.ts'
import type { PlanNode } from '../treeRecords.ts'
import { getPlanNodeName } from '../nodes.ts'
import { useCardContext } from './context.ts'

interface EntryActionsProps {
  node: PlanNode
  /** State for dragging the entry to another position, or null if it can't be dragged. */
  dragState: SortableRecord | null
  /** Runs the actions that send requests. */
  actionRunner: Action
  /** Called when the user wants to add an entry inside this one. */
  onAdd: () => void
}

/** Buttons and menu for changing an entry or section of a plan. */
export function PlanEntryActions({ node, dragState, actionRunner, onAdd }: EntryActionsProps) {
  const { actions, planType, canAttach } = useCardContext()
  const isPhone = useIsPhone()
  const toast = useToast()
  const { kind, entry_type } = node
  const isSendingToShopping = actionRunner.isBusy('shopping')
  const name = getPlanNodeName(node)
  const isSection = kind === 'section'
  const canContainEntries = kind !== 'note'
  const canHaveComponents = !isSection && node.capabilities.components
  const addLabel = ADD_LABELS[entry_type] ?? 'Add child entry'
  return (
    <span className="qv-plan-tools" role="group" aria-label={`Actions for ${name}`}>
      <IconButton
        icon="edit"
        label={`${isSection ? 'Edit section' : 'Edit'} ${name}`}
        title={isSection ? 'Edit section' : 'Edit'}
        onClick={() => actions.editNode(node)}
      />
      {canContainEntries && !isPhone && (
        <IconButton icon="add" label={`${addLabel}: ${name}`} title="Add entry" onClick={onAdd} />
      )}
      <Menu
        label={`More options for ${name}`}
        shouldClose={Boolean(dragState?.isDragging)}
        items={[
          // Phones have no room for the button that adds an entry and for the drag handle, so both are
          // in the menu there.
          isPhone && canContainEntries && { label: addLabel, onSelect: onAdd },
          { label: 'Move…', onSelect: () => actions.moveNode(node) },
          isPhone &&
            dragState && {
              label: 'Drag to reorder',
              dragHandleProps: dragState.dragHandleProps,
              onSelect: () =>
                toast(
                  'Press and hold “Drag to reorder” in the menu, then drag the item where you want it.',
                  'info',
                ),
            },
          canHaveComponents && {
            label: `Add ${componentLabelForPlanType(planType).toLowerCase()}`,
            onSelect: () => actions.addComponentToNode(node),
          },
          node.capabilities.shopping_transferable && {
            label: isSendingToShopping ? 'Sending…' : 'Send to Shopping',
            disabled: isSendingToShopping,
            onSelect: () =>
              void actionRunner.run('shopping', name, () => actions.sendNodeToShopping(node)),
          },
          canAttach &&
            node.capabilities.attachable && {
              label: 'Attach file / link',
              onSelect: () =>
                actions.attachFileOrLink(getAttachTargetForPlanEntry({ id: node.id, title: name })),
            },
          'line',
          { label: 'Delete', tone: 'danger', onSelect: () => actions.deleteNode(node) },
        ]}
      />
    </span>
  )
}

const ADD_LABELS: Partial<Record<string, string>> = {
  log: 'Add entry',
  log_entry: 'Add another entry',
}
