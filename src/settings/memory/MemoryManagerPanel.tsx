import { useState } from 'react'
import { usePanelAdapter } from '../../kit/context/index.ts'
import { useAction, usePagedList, useSelection } from '../../kit/data/index.ts'
import type { PanelProps } from '../../kit/panels/index.ts'
import {
  Button,
  Cards,
  confirmAction,
  ListStates,
  Pager,
  PanelFrame,
  QuietLine,
  Section,
  Select,
  SelectionBar,
  Stat,
  Stats,
  useToast,
} from '../../kit/ui/index.ts'
import { formatCount, plural } from '../../lib/text.ts'
import { CreateMemoryDialog } from './CreateMemoryDialog.tsx'
import { EditMemoryDialog } from './EditMemoryDialog.tsx'
import { FilterForm } from './FilterForm.tsx'
import {
  AUDIENCES,
  changeAudience,
  deleteMemories,
  DENIED,
  loadMemories,
  NO_FILTERS,
  type MemoryRecord,
} from './memories.ts'
import { MemoryCard } from './MemoryCard.tsx'
import './memory.css'

const SAID_MS = 4000

/** What the assistant remembers for the whole team. Only admins can manage it. */
export default function MemoryManagerPanel(props: PanelProps) {
  const [filters, setFilters] = useState(NO_FILTERS)
  const [isCreating, setCreating] = useState(false)
  const [edited, setEdited] = useState<MemoryRecord | null>(null)
  const [audience, setAudience] = useState('')
  const action = useAction()
  const toast = useToast(SAID_MS)
  const list = usePagedList(
    ['memories', filters],
    (page, signal) => loadMemories(filters, page, signal),
    { keepOld: true, reloadOn: ['memory'] },
  )
  const answer = list.data?.last
  const inView = list.items.map(({ id }) => id)
  const selection = useSelection({
    shown: list.data && inView,
    disabled: list.outdated || action.busy,
  })
  const { ids: chosen } = selection
  usePanelAdapter({
    view: edited ? 'edit_memory' : isCreating ? 'create_memory' : 'memories',
    selected: { memory_id: edited?.id, selected_ids: chosen.join(', ') },
    filters: { ...filters, page: list.page },
    loading: list.loading,
    dirty: edited !== null || isCreating || action.busy,
  })

  const done = async (said: string) => {
    toast(said)
    await list.reload()
  }
  const remove = (ids: readonly number[], name: string, question: string, said: string) => {
    const record = ids.length === 1 ? `Memory ${ids[0]}` : plural(ids.length, 'memory', 'memories')
    if (confirmAction(question))
      void action.run(name, record, async () => {
        await deleteMemories(ids)
        selection.remove(ids)
        await done(said)
      })
  }
  const counted = plural(chosen.length, 'memory', 'memories')
  const deleteChosen = () =>
    remove(
      chosen,
      'delete',
      `Permanently delete ${counted}? This cannot be undone.`,
      `Deleted ${counted}.`,
    )
  const updateChosen = () =>
    action.run('audience', counted, async () => {
      await changeAudience(chosen, audience)
      selection.clear()
      setAudience('')
      await done(`Updated audience to ${audience} for ${counted}.`)
    })

  const isDenied = list.error === DENIED
  const isActing = action.isBusy('delete') || action.isBusy('audience')
  const isFiltered = Object.values(filters).some(Boolean)
  const pagination = answer?.pagination
  return (
    <PanelFrame
      {...props}
      family="pf"
      icon="book"
      title="Memory Manager"
      note="Knowledge Quorvin remembers across the team"
      add={isDenied ? undefined : { label: 'Create Knowledge', onClick: () => setCreating(true) }}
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
            <Pager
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
      {answer && !isDenied && (
        <QuietLine>
          <Section title="Memory overview" bare family="pf">
            <Stats>
              {STATS.map(([name, label]) => (
                <Stat key={name} label={label} value={formatCount(answer.stats[name])} />
              ))}
            </Stats>
          </Section>
          <Section title="Search & filters" hint={isFiltered && 'Filters applied'} bare family="pf">
            <FilterForm
              answer={answer}
              applied={filters}
              isOutdated={list.outdated}
              onApply={setFilters}
            />
          </Section>
        </QuietLine>
      )}
      <ListStates
        load={list}
        action={action}
        count={list.items.length}
        errorReplaces={isDenied}
        empty={{ icon: 'search', title: 'No memories found matching your filters.' }}
      >
        <SelectionBar selection={selection} all={inView} allLabel="Select all on this page">
          <Button
            size="small"
            icon="delete"
            busy={action.isBusy('delete')}
            disabled={isActing}
            onClick={deleteChosen}
          >
            {action.isBusy('delete') ? 'Deleting…' : 'Delete'}
          </Button>
          <Select
            aria-label="Change audience"
            field="bulkAudience"
            value={audience}
            onChange={setAudience}
            options={[{ value: '', label: 'Change Audience To...' }, ...AUDIENCES]}
          />
          <Button
            size="small"
            busy={action.isBusy('audience')}
            disabled={isActing || !audience}
            onClick={() => void updateChosen()}
          >
            {action.isBusy('audience') ? 'Updating…' : 'Update Audience'}
          </Button>
        </SelectionBar>
        <Cards size="wide" aria-busy={list.outdated || list.loadingMore}>
          {list.items.map((memory) => (
            <MemoryCard
              key={memory.id}
              memory={memory}
              selection={selection}
              isDeleting={action.isBusy(`delete ${memory.id}`)}
              onEdit={() => setEdited(memory)}
              onDelete={() =>
                remove(
                  [memory.id],
                  `delete ${memory.id}`,
                  'Permanently delete this memory?',
                  'Memory deleted.',
                )
              }
            />
          ))}
        </Cards>
      </ListStates>
      {isCreating && <CreateMemoryDialog onSaved={done} onClose={() => setCreating(false)} />}
      {edited && (
        <EditMemoryDialog
          key={edited.id}
          memory={edited}
          onSaved={done}
          onFailed={list.reload}
          onClose={() => setEdited(null)}
        />
      )}
    </PanelFrame>
  )
}

const STATS = [
  ['all', 'Everyone'],
  ['staff', 'Staff'],
  ['admin', 'Admins'],
  ['private', 'Private'],
] as const
