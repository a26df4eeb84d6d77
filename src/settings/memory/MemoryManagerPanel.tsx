/*
 * Lists memories page by page and lets admins filter, create, edit and delete them, or change the
 * audience of several at once. The filters are part of the list's key, so applying new ones loads
 * another list, while the previous one stays visible as outdated. Deleting and changing the
 * audience go through one action runner, whose busy state disables the selection. After a
 * successful change, a message appears and the list is reloaded, so cards and statistics come from
 * the service instead of being patched locally.
 */
import { useState } from 'react'
import { usePanelAdapter } from '../../kit/context/index.ts'
import { useActionRunner, usePagedList, useSelection } from '../../kit/data/index.ts'
import type { PanelProps } from '../../kit/panels/index.ts'
import {
  Button,
  Cards,
  confirmAction,
  ListOrStatus,
  Pagination,
  PanelFrame,
  SecondarySections,
  Section,
  Select,
  SelectionBar,
  StatisticCard,
  StatisticCards,
  useToast,
} from '../../kit/ui/index.ts'
import { formatCount, formatCountWithNoun } from '../../lib/text.ts'
import { CreateMemoryDialog } from './CreateMemoryDialog.tsx'
import { EditMemoryDialog } from './EditMemoryDialog.tsx'
import { MemoryFilterForm } from './MemoryFilterForm.tsx'
import {
  AUDIENCES,
  changeMemoryAudience,
  deleteMemories,
  ACCESS_DENIED,
  loadMemories,
  NO_FILTERS,
  type MemoryRecord,
} from './memories.ts'
import { MemoryCard } from './MemoryCard.tsx'
import './memory.css'

const TOAST_MS = 4000

/**
 * The texts differ between deleting one memory and deleting the selection; the steps are shared.
 */
interface DeletionOptions {
  actionName: string
  question: string
  successMessage: string
}

/** Panel for managing what the assistant remembers for the whole team. Only admins have access. */
export default function MemoryManagerPanel(props: PanelProps) {
  const [filters, setFilters] = useState(NO_FILTERS)
  const [isCreating, setCreating] = useState(false)
  // Keeps the record as it was when the user clicked edit, so reloading the list doesn't replace
  // it in the open dialog. Null means that the dialog is closed.
  const [editedMemory, setEditedMemory] = useState<MemoryRecord | null>(null)
  // Target audience for the selected memories. It is empty until the user picks one, which keeps
  // "Update Audience" disabled.
  const [audience, setAudience] = useState('')
  const action = useActionRunner()
  const toast = useToast(TOAST_MS)
  // `filters` must stay in the key as well as in the request, because the key tells lists with
  // different filters apart.
  const list = usePagedList(
    ['memories', filters],
    (page, signal) => loadMemories(filters, page, signal),
    { keepPreviousData: true, reloadOn: ['memory'] },
  )
  // Undefined until a first response has arrived. The statistics, filters and footer wait for it.
  const loadedPage = list.data?.lastResponse
  const visibleIds = list.items.map(({ id }) => id)
  // `shown` stays undefined until there is data, so that a list that is still loading isn't
  // mistaken for an empty one. Selecting is disabled while the cards belong to the previous
  // filters or an action is running.
  const selection = useSelection({
    shown: list.data && visibleIds,
    disabled: list.isPreviousData || action.busy,
  })
  const { ids: selectedIds } = selection
  // Describes the panel's state to the app around it. Editing takes precedence over creating in
  // `view`, and an open dialog or a running action marks the panel as dirty.
  usePanelAdapter({
    view: editedMemory ? 'edit_memory' : isCreating ? 'create_memory' : 'memories',
    selected: { memory_id: editedMemory?.id, selected_ids: selectedIds.join(', ') },
    filters: { ...filters, page: list.page },
    loading: list.loading,
    dirty: editedMemory !== null || isCreating || action.busy,
  })

  // Both dialogs and the actions below use this after a successful change. The message appears
  // first, and the returned promise settles after the reload, so callers that await it stay busy
  // until then.
  const showMessageAndReloadList = async (message: string) => {
    toast(message)
    await list.reload()
  }
  const confirmAndDeleteMemories = (
    ids: readonly number[],
    { actionName, question, successMessage }: DeletionOptions,
  ) => {
    // One id gives a label such as "Memory 12"; several ids are described by their count.
    const recordLabel =
      ids.length === 1 ? `Memory ${ids[0]}` : formatCountWithNoun(ids.length, 'memory', 'memories')
    // Nothing runs unless the user confirms, because deleting can't be undone.
    if (confirmAction(question))
      void action.run(actionName, recordLabel, async () => {
        await deleteMemories(ids)
        // Runs after the request has succeeded, so a failed deletion keeps the selection for
        // another attempt. Removing just these ids means that deleting a single card leaves other
        // selected memories selected.
        selection.remove(ids)
        await showMessageAndReloadList(successMessage)
      })
  }
  const selectedCountLabel = formatCountWithNoun(selectedIds.length, 'memory', 'memories')
  const confirmAndDeleteSelectedMemories = () =>
    confirmAndDeleteMemories(selectedIds, {
      actionName: 'delete',
      question: `Permanently delete ${selectedCountLabel}? This cannot be undone.`,
      successMessage: `Deleted ${selectedCountLabel}.`,
    })
  // Unlike deleting, this starts without a question, since the audience can be changed again.
  const changeSelectedAudience = () =>
    action.run('audience', selectedCountLabel, async () => {
      await changeMemoryAudience(selectedIds, audience)
      // Clearing the selection and the audience doesn't affect the message below: `audience` and
      // `selectedCountLabel` are constants of the render in which the action started, so they
      // still name what was changed.
      selection.clear()
      setAudience('')
      await showMessageAndReloadList(`Updated audience to ${audience} for ${selectedCountLabel}.`)
    })

  // Without access, the list, filters, statistics, footer and create button are all hidden, even
  // if an earlier response is still there.
  const isDenied = list.error === ACCESS_DENIED
  // Covers the two actions on the selection, so that one can't be started from the bar while the
  // other runs. Deleting from a card uses a name with the id, such as "delete 12", which lets that
  // card show its own busy state.
  const isChangingSelection = action.isBusy('delete') || action.isBusy('audience')
  // An empty string means no filter, so one non-empty value is enough to show the "Filters
  // applied" hint.
  const isFiltered = Object.values(filters).some(Boolean)
  const pagination = loadedPage?.pagination
  return (
    <PanelFrame
      {...props}
      toolGroup="pf"
      icon="book"
      title="Memory Manager"
      note="Knowledge Quorvin remembers across the team"
      addButton={
        isDenied ? undefined : { label: 'Create Knowledge', onClick: () => setCreating(true) }
      }
      onRefresh={() => void list.reload()}
      refreshing={list.refreshing}
      footer={
        pagination &&
        pagination.total > 0 &&
        !isDenied && (
          <div className="qv-memory-footer">
            <span>
              Showing {pagination.first_item} - {pagination.last_item} of{' '}
              {formatCount(pagination.total)} memories
            </span>
            <Pagination
              label="Memories"
              page={list.page}
              pages={pagination.last_page}
              disabled={list.loadingMore}
              onChange={list.goTo}
            />
          </div>
        )
      }
    >
      {loadedPage && !isDenied && (
        <SecondarySections>
          <Section title="Memory overview" isCollapsedOnPhone toolGroup="pf">
            <StatisticCards isCompact>
              {STATS.map(([name, label]) => (
                <StatisticCard
                  key={name}
                  label={label}
                  value={formatCount(loadedPage.stats[name])}
                />
              ))}
            </StatisticCards>
          </Section>
          <Section
            title="Search & filters"
            hint={isFiltered && 'Filters applied'}
            isCollapsedOnPhone
            toolGroup="pf"
          >
            <MemoryFilterForm
              loadedPage={loadedPage}
              appliedFilters={filters}
              isOutdated={list.isPreviousData}
              onApply={setFilters}
            />
          </Section>
        </SecondarySections>
      )}
      <ListOrStatus
        loadState={list}
        actionRunner={action}
        count={list.items.length}
        hidesListOnError={isDenied}
        empty={{ icon: 'search', title: 'No memories found matching your filters.' }}
      >
        <SelectionBar
          selection={selection}
          visibleIds={visibleIds}
          allLabel="Select all on this page"
        >
          <Button
            size="small"
            icon="delete"
            busy={action.isBusy('delete')}
            disabled={isChangingSelection}
            onClick={confirmAndDeleteSelectedMemories}
          >
            {action.isBusy('delete') ? 'Deleting…' : 'Delete'}
          </Button>
          <Select
            aria-label="Change audience"
            assistantFieldName="bulkAudience"
            value={audience}
            onChange={setAudience}
            options={[{ value: '', label: 'Change Audience To...' }, ...AUDIENCES]}
          />
          <Button
            size="small"
            busy={action.isBusy('audience')}
            disabled={isChangingSelection || !audience}
            onClick={() => void changeSelectedAudience()}
          >
            {action.isBusy('audience') ? 'Updating…' : 'Update Audience'}
          </Button>
        </SelectionBar>
        <Cards className="qv-memories" aria-busy={list.isPreviousData || list.loadingMore}>
          {list.items.map((memory) => (
            <MemoryCard
              key={memory.id}
              memory={memory}
              selection={selection}
              isDeleting={action.isBusy(`delete ${memory.id}`)}
              onEdit={() => setEditedMemory(memory)}
              onDelete={() =>
                confirmAndDeleteMemories([memory.id], {
                  actionName: `delete ${memory.id}`,
                  question: 'Permanently delete this memory?',
                  successMessage: 'Memory deleted.',
                })
              }
            />
          ))}
        </Cards>
      </ListOrStatus>
      {isCreating && (
        <CreateMemoryDialog onSaved={showMessageAndReloadList} onClose={() => setCreating(false)} />
      )}
      {editedMemory && (
        <EditMemoryDialog
          key={editedMemory.id}
          memory={editedMemory}
          onSaved={showMessageAndReloadList}
          onFailed={list.reload}
          onClose={() => setEditedMemory(null)}
        />
      )}
    </PanelFrame>
  )
}

/**
 * Pairs each property of the response's statistics with its label, in display order. `as const`
 * keeps the names as literal types, which lets TypeScript check the lookup in `stats`. The
 * component can use this constant although it is defined further down, because it is read during
 * rendering, after the module has been evaluated.
 */
const STATS = [
  ['all', 'Everyone'],
  ['staff', 'Staff'],
  ['admin', 'Admins'],
  ['private', 'Private'],
] as const
