import type { Action } from '../../../kit/data/index.ts'
import {
  IconButton,
  Menu,
  useIsPhone,
  useToast,
  type SortableRecord,
} from '../../../kit/ui/index.ts'
import { getAttachTargetForPlanEntry } from '../attachments/requests.ts'
import { componentLabelForPlanType } from '../kinds.ts'
import type { PlanNode } from '../records.ts'
import type { CardsContextValue } from './context.ts'

interface EntryActionsProps {
  node: PlanNode
  cards: CardsContextValue
  sorted: SortableRecord | null
  action: Action
  /** Adds a new entry that is nested inside this one. */
  onAdd: () => void
}

/** Buttons and menu for changing an entry or section of a plan. */
export function PlanEntryActions({ node, cards, sorted, action, onAdd }: EntryActionsProps) {
  const { actions, planType } = cards
  const phone = useIsPhone()
  const toast = useToast()
  const { title, kind, entry_type } = node
  const isSending = action.isBusy('shopping')
  const name = title || node.body
  const addLabel = ADD_LABELS[entry_type] ?? 'Add child entry'
  return (
    <span className="qv-plan-tools" role="group" aria-label={`Actions for ${name}`}>
      <IconButton
        icon="edit"
        label={`${kind === 'section' ? 'Edit section' : 'Edit'} ${name}`}
        title={kind === 'section' ? 'Edit section' : 'Edit'}
        onClick={() => actions.edit(node)}
      />
      {kind !== 'note' && !phone && (
        <IconButton icon="add" label={`${addLabel}: ${name}`} title="Add entry" onClick={onAdd} />
      )}
      <Menu
        label={`More options for ${name}`}
        shouldClose={Boolean(sorted?.isDragging)}
        items={[
          phone && kind !== 'note' && { label: addLabel, onSelect: onAdd },
          { label: 'Move…', onSelect: () => actions.move(node) },
          phone &&
            sorted && {
              label: 'Drag to reorder',
              dragHandleProps: sorted.dragHandleProps,
              onSelect: () =>
                toast(
                  'Press and hold “Drag to reorder” in the menu, then drag the item where you want it.',
                  'info',
                ),
            },
          kind !== 'section' &&
            node.takes_components && {
              label: `Add ${componentLabelForPlanType(planType).toLowerCase()}`,
              onSelect: () => actions.addComponent(node),
            },
          node.shopping_transferable && {
            label: isSending ? 'Sending…' : 'Send to Shopping',
            disabled: isSending,
            onSelect: () => void action.run('shopping', name, () => actions.sendToShopping(node)),
          },
          cards.canAttach &&
            node.attachable && {
              label: 'Attach file / link',
              onSelect: () =>
                actions.attach(getAttachTargetForPlanEntry({ id: node.id, title: name })),
            },
          'line',
          { label: 'Delete', tone: 'danger', onSelect: () => actions.remove(node) },
        ]}
      />
    </span>
  )
}

const ADD_LABELS: Partial<Record<string, string>> = {
  log: 'Add entry',
  log_entry: 'Add another entry',
}
