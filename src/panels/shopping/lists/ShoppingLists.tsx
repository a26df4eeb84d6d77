import { useState, type ReactNode } from 'react'
import type { Loaded } from '../../../kit/data/index.ts'
import {
  Button,
  EmptyState,
  ErrorNotices,
  LoadMoreAtListEnd,
  ListOrStatus,
  SearchField,
  ToolWelcome,
  useOpenDialogState,
} from '../../../kit/ui/index.ts'
import { WELCOME } from '../intro.ts'
import type { ListGroup } from '../listGroups.ts'
import type { ShoppingLists as Lists, StatusView, SupplyItem } from '../supplies.ts'
import type { SupplyItemActions } from '../useSupplyItemActions.ts'
import { DeleteListDialog } from './DeleteListDialog.tsx'
import { NewShoppingListDialog } from './NewShoppingListDialog.tsx'
import { ShoppingListGroup } from './ShoppingListGroup.tsx'
import { useDisplayedLists, type DisplayedList } from './useDisplayedLists.ts'

interface ShoppingListsProps {
  items: Loaded<SupplyItem[]>
  lists: Loaded<Lists>
  /** The selected tab. */
  status: StatusView
  search: string
  onSearch: (search: string) => void
  /**
   * Whether the totals of all items have loaded. Only then can an empty list display the welcome
   * text.
   */
  canWelcome: boolean
  renamingKey: ListGroup['key'] | undefined
  onRename: (list: ListGroup['key']) => void
  onRenamed: () => void
  reload: () => Promise<void>
  itemActions: SupplyItemActions
  onAddItem: () => void
  onEditItem: (item: SupplyItem) => void
}

/** Supply items, grouped by shopping list: first the team's lists, then the user's own. */
export function ShoppingLists(props: ShoppingListsProps) {
  const { items, lists, status, search, onSearch, canWelcome } = props
  const { renamingKey, onRename, onRenamed, reload, itemActions, onAddItem, onEditItem } = props
  const [dialog, setDialog, closeDialog] = useOpenDialogState<'new' | ListGroup>()
  const listToDelete = dialog === 'new' ? undefined : dialog?.list
  /** Keys of the collapsed lists. Stored here, because a list is unmounted while a tab is loading. */
  const [collapsedKeys, setCollapsedKeys] = useState<readonly ListGroup['key'][]>([])
  const toggleList = (key: ListGroup['key']) =>
    setCollapsedKeys((collapsed) =>
      collapsed.includes(key) ? collapsed.filter((other) => other !== key) : [...collapsed, key],
    )

  const { team, personal, hasNoLists, foundCount, rowLoader } = useDisplayedLists({
    items,
    lists,
    status,
    search,
    itemActions,
  })
  // “Pending” is the first tab, so it doesn't count as a filter.
  const isUnfiltered = !search && (status === 'pending' || status === 'all')
  const renderList = ({ list, renderedItems, hasVisibleItems }: DisplayedList) => (
    <ShoppingListGroup
      key={list.key}
      group={list}
      renderedItems={renderedItems}
      showsRequester={lists.data?.showsRequester ?? false}
      isCollapsed={collapsedKeys.includes(list.key)}
      onToggle={() => toggleList(list.key)}
      isRenaming={renamingKey === list.key}
      onRename={() => onRename(list.key)}
      onRenamed={onRenamed}
      onRemove={() => setDialog(list)}
      emptyText={isUnfiltered ? 'No items in this list yet.' : 'No items match the current filter.'}
      hasVisibleItems={hasVisibleItems}
      showsAllStatuses={status === 'all'}
      reload={reload}
      itemActions={itemActions}
      onEditItem={onEditItem}
    />
  )

  return (
    <>
      <SearchField
        label="Search items"
        placeholder="Search items..."
        assistantFieldName="searchQuery"
        debounceMs={0}
        value={search}
        onChange={onSearch}
      />
      <ErrorNotices loadState={lists} />
      <ListOrStatus
        loadState={items}
        // A list is displayed even if the search matches none of its items. The number of matches is
        // only announced to screen readers.
        count={items.data?.length ?? 0}
        totalCount={foundCount}
        empty={
          canWelcome && isUnfiltered ? (
            <ToolWelcome
              content={WELCOME}
              actions={[{ label: 'Add an item', onClick: onAddItem }]}
            />
          ) : (
            <NoItems status={status} />
          )
        }
      >
        {hasNoLists ? (
          <EmptyState icon="search" title="No matches" />
        ) : (
          // This element receives the focus when a list disappears together with its last item.
          <div className="qv-shopping-lists qv-gives-way" tabIndex={-1}>
            {team.isShown && (
              <TeamInventory
                isShared={lists.data?.hasSharedLists ?? false}
                hasVisibleItems={team.hasVisibleItems}
              >
                {team.lists.map(renderList)}
              </TeamInventory>
            )}
            {personal.canRender && (
              <PersonalLists
                isBelowTeamInventory={team.isShown}
                hasNoLists={!personal.hasLists}
                onCreate={() => setDialog('new')}
              >
                {personal.lists.map(renderList)}
              </PersonalLists>
            )}
            <LoadMoreAtListEnd list={rowLoader} />
          </div>
        )}
      </ListOrStatus>
      {dialog === 'new' && <NewShoppingListDialog reload={reload} onClose={closeDialog} />}
      {listToDelete && (
        <DeleteListDialog list={listToDelete} reload={reload} onClose={closeDialog} />
      )}
    </>
  )
}

interface TeamInventoryProps {
  isShared: boolean
  hasVisibleItems: boolean
  children: ReactNode
}

const TeamInventory = ({ isShared, hasVisibleItems, children }: TeamInventoryProps) => (
  <section aria-label="Team Inventory">
    <header>
      <h3>Team Inventory</h3>
      {isShared && <small>Shared across your account</small>}
    </header>
    {children}
    {!hasVisibleItems && <p>No team items match the current filter.</p>}
  </section>
)

interface PersonalListsProps {
  isBelowTeamInventory: boolean
  hasNoLists: boolean
  onCreate: () => void
  children: ReactNode
}

function PersonalLists(props: PersonalListsProps) {
  const { isBelowTeamInventory, hasNoLists, onCreate, children } = props
  const heading = isBelowTeamInventory ? 'My Lists' : 'Lists'
  return (
    <section aria-label={heading}>
      <header>
        <h3>{heading}</h3>
        {isBelowTeamInventory && <small>Private to you</small>}
        <Button size="small" tone="quiet" icon="add" title="Create new list" onClick={onCreate}>
          New List
        </Button>
      </header>
      {hasNoLists ? (
        <p>
          No lists yet. Click + New List or ask Quorvin to save a meal plan and spawn the
          ingredients.
        </p>
      ) : (
        children
      )}
    </section>
  )
}

const NoItems = ({ status }: { status: StatusView }) => (
  <EmptyState
    icon="dot"
    title="No items"
    text={
      status === 'pending'
        ? 'Add supplies or tell Quorvin "I need printer toner"'
        : `No ${status} items`
    }
  />
)
