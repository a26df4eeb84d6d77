import { ChevronRight } from 'lucide-react'
import type { CSSProperties } from 'react'
import { AnimatedCollapse } from '../../../kit/motion/index.ts'
import { IconButton, List, RenameForm } from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { SupplyItemRow } from '../items/SupplyItemRow.tsx'
import { renameShoppingList, type ListGroup, type SupplyItem } from '../supplies.ts'
import type { ItemActions } from './ShoppingLists.tsx'

interface ShoppingListGroupProps extends ItemActions {
  group: ListGroup
  /** The items of this list that are rendered so far. Long lists are rendered in steps. */
  items: readonly SupplyItem[]
  showsRequester: boolean
  /** Whether the list has no items, or its last one is being removed. */
  isEmpty: boolean
  /** Text that an empty list displays. */
  emptyText: string
  isCollapsed: boolean
  onToggle: () => void
  isRenaming: boolean
  onRename: () => void
  onRenamed: () => void
  onRemove: () => void
}

export function ShoppingListGroup({
  group,
  items,
  showsRequester,
  isEmpty,
  emptyText,
  isCollapsed,
  onToggle,
  isRenaming,
  onRename,
  onRenamed,
  onRemove,
  ...itemActions
}: ShoppingListGroupProps) {
  const { name, scope, list } = group
  const isOwn = scope === 'personal' && list !== undefined
  const count = group.items.length
  const orderedCount = group.items.filter(({ status }) => status === 'ordered').length
  return (
    <div data-qv-group={isOwn ? undefined : ''}>
      {isRenaming && list ? (
        <RenameForm
          label="List name"
          assistantFieldName="renamingListName"
          maxLength={100}
          name={list.name}
          onSave={async (next) => {
            await renameShoppingList(list.id, next)
            await itemActions.reload()
          }}
          onClose={onRenamed}
        />
      ) : (
        <div className="qv-sales-list-heading">
          <button type="button" aria-expanded={!isCollapsed} onClick={onToggle}>
            <ChevronRight size={16} aria-hidden="true" />
            <i style={{ '--qv-list-color': list?.color } as CSSProperties} />
            <strong>{name}</strong>
            <small>
              {formatCountWithNoun(count, 'item')}
              {orderedCount > 0 && ` · ${orderedCount} ordered`}
            </small>
          </button>
          {isOwn && (
            <>
              <IconButton
                icon="edit"
                label={`Rename list ${name}`}
                title="Rename list"
                onClick={onRename}
              />
              <IconButton
                icon="delete"
                label={`Delete list ${name}`}
                title="Delete list"
                data-qv-row-action=""
                onClick={onRemove}
              />
            </>
          )}
        </div>
      )}
      <AnimatedCollapse open={!isCollapsed && (count > 0 || isOwn)}>
        {isEmpty && <p>{emptyText}</p>}
        {count > 0 && (
          <List>
            {items.map((item) => (
              <SupplyItemRow
                key={item.id}
                item={item}
                showsRequester={showsRequester}
                {...itemActions}
              />
            ))}
          </List>
        )}
      </AnimatedCollapse>
    </div>
  )
}
