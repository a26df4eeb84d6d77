import { useState, type ReactNode } from 'react'
import type { Action, Loaded } from '../../../kit/data/index.ts'
import {
  Button,
  EmptyState,
  ErrorNotices,
  LoadMoreAtListEnd,
  ListStatusMessages,
  SearchField,
  ToolWelcome,
  useOpenDialogState,
} from '../../../kit/ui/index.ts'
import { WELCOME } from '../intro.ts'
import {
  groupItemsByScopeAndList,
  searchItems,
  type ListGroup,
  type ShoppingLists as Lists,
  type StatusView,
  type SupplyItem,
} from '../supplies.ts'
import { DeleteListDialog } from './DeleteListDialog.tsx'
import { NewShoppingListDialog } from './NewShoppingListDialog.tsx'
import { ShoppingListGroup } from './ShoppingListGroup.tsx'
import { useRenderedLists } from './useRenderedLists.ts'

export interface ItemActions {
  action: Action
  /** Whether the list shows only one status. An item then disappears when its status changes. */
  isByStatus: boolean
  reload: () => Promise<void>
  /**
   * Changes an item's status to the next one: to "ordered" and, once it is ordered, to "received".
   */
  onAdvance: (item: SupplyItem) => void
  onEdit: (item: SupplyItem) => void
  onDelete: (item: SupplyItem) => void
}

interface ShoppingListsProps extends Omit<ItemActions, 'isByStatus'> {
  items: Loaded<SupplyItem[]>
  lists: Loaded<Lists>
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
  onAdd: () => void
}

const NO_LISTS = { team: [], personal: [] }

/** Supply items, grouped by shopping list: first the team's lists, then the user's own. */
export function ShoppingLists({
  items,
  lists,
  status,
  search,
  onSearch,
  canWelcome,
  renamingKey,
  onRename,
  onRenamed,
  onAdd,
  action,
  reload,
  onAdvance,
  onEdit,
  onDelete,
}: ShoppingListsProps) {
  const [dialog, setDialog, closeDialog] = useOpenDialogState<'new' | ListGroup>()
  const listToDelete = dialog === 'new' ? undefined : dialog?.list
  /** Keys of the collapsed lists. Stored here, because a list is unmounted while a tab is loading. */
  const [collapsedKeys, setCollapsedKeys] = useState<readonly ListGroup['key'][]>([])
  const toggleList = (key: ListGroup['key']) =>
    setCollapsedKeys((collapsed) =>
      collapsed.includes(key) ? collapsed.filter((other) => other !== key) : [...collapsed, key],
    )

  const isByStatus = status !== 'all'
  /** Returns whether the item's row is already hidden, although the item is still in the data. */
  const isBeingRemoved = ({ id }: SupplyItem) =>
    action.isBusy(`delete ${id}`) || (isByStatus && action.isBusy(`advance ${id}`))
  const isListEmpty = (list: ListGroup) => list.items.every(isBeingRemoved)

  const loadedItems = items.data ?? []
  const foundItems = searchItems(loadedItems, search)
  const { team: teamLists, personal: personalLists } = groupItemsByScopeAndList(
    foundItems,
    lists.data ?? NO_LISTS,
    isBeingRemoved,
  )
  const { isSolo = false, hasTeam = false, showsRequester = false } = lists.data ?? {}
  const showsTeamInventory = !isSolo && (hasTeam || teamLists.length > 0)
  const { renderedLists, hasReachedPersonalLists, rows } = useRenderedLists({
    teamLists: showsTeamInventory ? teamLists : [],
    personalLists,
    resetKey: JSON.stringify([status, search]),
  })

  const isUnfiltered = !search && (status === 'pending' || status === 'all')
  const renderLists = (scope: ListGroup['scope']) =>
    renderedLists
      .filter(({ list }) => list.scope === scope)
      .map(({ list, renderedItems }) => (
        <ShoppingListGroup
          key={list.key}
          group={list}
          items={renderedItems}
          showsRequester={showsRequester}
          isCollapsed={collapsedKeys.includes(list.key)}
          onToggle={() => toggleList(list.key)}
          isRenaming={renamingKey === list.key}
          onRename={() => onRename(list.key)}
          onRenamed={onRenamed}
          onRemove={() => setDialog(list)}
          emptyText={
            isUnfiltered ? 'No items in this list yet.' : 'No items match the current filter.'
          }
          isEmpty={isListEmpty(list)}
          isByStatus={isByStatus}
          action={action}
          reload={reload}
          onAdvance={onAdvance}
          onEdit={onEdit}
          onDelete={onDelete}
        />
      ))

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
      <ListStatusMessages
        loadState={items}
        count={loadedItems.length}
        totalCount={foundItems.length}
        empty={
          canWelcome && isUnfiltered ? (
            <ToolWelcome content={WELCOME} actions={[{ label: 'Add an item', onClick: onAdd }]} />
          ) : (
            <NoItems status={status} />
          )
        }
      >
        {!showsTeamInventory && personalLists.length === 0 ? (
          <EmptyState icon="search" title="No matches" />
        ) : (
          // This element receives the focus when a list disappears together with its last item.
          <div className="qv-shopping-lists qv-gives-way" tabIndex={-1}>
            {showsTeamInventory && (
              <TeamInventory isShared={hasTeam} isEmpty={teamLists.every(isListEmpty)}>
                {renderLists('team')}
              </TeamInventory>
            )}
            {hasReachedPersonalLists && (
              <PersonalLists
                isBelowTeamInventory={showsTeamInventory}
                isEmpty={personalLists.length === 0}
                onCreate={() => setDialog('new')}
              >
                {renderLists('personal')}
              </PersonalLists>
            )}
            <LoadMoreAtListEnd list={rows} />
          </div>
        )}
      </ListStatusMessages>
      {dialog === 'new' && <NewShoppingListDialog reload={reload} onClose={closeDialog} />}
      {listToDelete && (
        <DeleteListDialog list={listToDelete} reload={reload} onClose={closeDialog} />
      )}
    </>
  )
}

interface TeamInventoryProps {
  isShared: boolean
  /** Whether no team list has an item. */
  isEmpty: boolean
  children: ReactNode
}

const TeamInventory = ({ isShared, isEmpty, children }: TeamInventoryProps) => (
  <section aria-label="Team Inventory">
    <header>
      <h3>Team Inventory</h3>
      {isShared && <small>Shared across your account</small>}
    </header>
    {children}
    {isEmpty && <p>No team items match the current filter.</p>}
  </section>
)

interface PersonalListsProps {
  isBelowTeamInventory: boolean
  /** Whether the user has no lists. */
  isEmpty: boolean
  onCreate: () => void
  children: ReactNode
}

function PersonalLists(props: PersonalListsProps) {
  const { isBelowTeamInventory, isEmpty, onCreate, children } = props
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
      {isEmpty ? (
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
