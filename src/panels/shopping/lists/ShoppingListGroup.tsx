import { ChevronRight } from 'lucide-react'
import type { CSSProperties } from 'react'
import { AnimatedCollapse } from '../../../kit/motion/index.ts'
import { IconButton, List, RenameForm } from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { SupplyItemRow } from '../items/SupplyItemRow.tsx'
import type { ListGroup } from '../listGroups.ts'
import { renameShoppingList, type SupplyItem } from '../supplies.ts'
import type { SupplyItemActions } from '../useSupplyItemActions.ts'

interface ShoppingListGroupProps {
  group: ListGroup
  /** The items of this list that are rendered so far. Long lists are rendered in steps. */
  renderedItems: readonly SupplyItem[]
  /** False if the list has no items, or if its last one is being removed. */
  hasVisibleItems: boolean
  /** Text that an empty list displays. */
  emptyText: string
  showsRequester: boolean
  showsAllStatuses: boolean
  isCollapsed: boolean
  onToggle: () => void
  isRenaming: boolean
  onRename: () => void
  onRenamed: () => void
  onRemove: () => void
  reload: () => Promise<void>
  itemActions: SupplyItemActions
  onEditItem: (item: SupplyItem) => void
}

export function ShoppingListGroup(props: ShoppingListGroupProps) {
  const { group, renderedItems, hasVisibleItems, emptyText } = props
  const { showsRequester, showsAllStatuses, itemActions, onEditItem } = props
  const { isCollapsed, onToggle, isRenaming, onRename, onRenamed, onRemove, reload } = props
  const { name, scope, list } = group
  const isEditable = scope === 'personal' && list !== undefined
  const count = group.items.length
  const orderedCount = group.items.filter(({ status }) => status === 'ordered').length
  return (
    <div data-qv-group={isEditable ? undefined : ''}>
      {isRenaming && list ? (
        <RenameForm
          label="List name"
          assistantFieldName="renamingListName"
          maxLength={100}
          name={list.name}
          onSave={async (next) => {
            await renameShoppingList(list.id, next)
            await reload()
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
          {isEditable && (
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
      <AnimatedCollapse open={!isCollapsed && (count > 0 || isEditable)}>
        {!hasVisibleItems && <p>{emptyText}</p>}
        {count > 0 && (
          <List>
            {renderedItems.map((item) => (
              <SupplyItemRow
                key={item.id}
                item={item}
                showsRequester={showsRequester}
                showsAllStatuses={showsAllStatuses}
                itemActions={itemActions}
                onEdit={() => onEditItem(item)}
              />
            ))}
          </List>
        )}
      </AnimatedCollapse>
    </div>
  )
}
