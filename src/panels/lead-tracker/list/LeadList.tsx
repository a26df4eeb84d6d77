import {
  useActionRunner,
  useHasEverBeenTrue,
  useSelection,
  useStableCallback,
  type Loaded,
} from '../../../kit/data/index.ts'
import {
  ListOrStatus,
  Pagination,
  ToolWelcome,
  useIsPhone,
  type ShowToast,
} from '../../../kit/ui/index.ts'
import { WELCOME } from '../intro.ts'
import { PER_PAGE, type LeadFilters, type LeadPage } from '../requests.ts'
import { getLeadStagesInView } from '../tracked.ts'
import { LeadCards } from './LeadCard.tsx'
import { LeadFilterBar } from './LeadFilterBar.tsx'
import { LeadPipeline } from './LeadPipeline.tsx'
import { LeadSelectionBar } from './LeadSelectionBar.tsx'
import { LeadTable } from './LeadTable.tsx'
import { useSelectedLeadActions } from './useSelectedLeadActions.ts'

const NO_LEADS = {
  icon: 'target',
  title: 'No leads in this view',
  text: 'Add a lead, ask Quorvin, or import leads from a connected CRM.',
} as const

const ONLY_OPEN_HINT = 'Only open leads are included. Choose “All” to include won and lost leads.'

const FIRST_STEPS_REQUEST = 'Help me get started with Lead Tracker and choose my next follow-up.'

interface LeadListProps {
  list: Loaded<LeadPage>
  filters: LeadFilters
  isPipeline: boolean
  /** Changes some of the filters and returns to the first page, unless `page` is one of them. */
  onFilter: (part: Partial<LeadFilters>) => void
  onOpen: (id: number | 'new') => void
  onAsk: (text: string) => void
  toast: ShowToast
}

/** Shows a page of the list of leads, with actions for all selected leads. */
export function LeadList(props: LeadListProps) {
  const { list, filters, isPipeline, onFilter, onOpen, onAsk, toast } = props
  const { view, search, stage } = filters
  const action = useActionRunner()
  const isPhone = useIsPhone()
  const selection = useSelection({
    shown: list.data?.leads.map(({ id }) => id),
    disabled: list.isPreviousData || action.busy,
  })
  const { leads = [], total = 0, page = 1, has_more, has_records, stage_counts } = list.data ?? {}
  // Keep the "Lead ownership" menu visible, even if a search fails.
  const hasTeam = useHasEverBeenTrue(list.data?.team ?? false)
  const selectedLeads = leads.filter(({ id }) => selection.has(id))
  const stages = getLeadStagesInView(view)
  const isFiltered = search !== '' || stage !== ''
  // `has_records` is undefined until the list has loaded.
  const showsWelcome = has_records === false && view === 'active'
  const openLead = useStableCallback(onOpen)
  const selectedLeadActions = useSelectedLeadActions({
    list,
    selection,
    selectedLeads,
    action,
    toast,
  })

  const listProps = { leads, selection, hasTeam, onOpen: openLead }
  function renderLeads() {
    if (isPipeline)
      return (
        <LeadPipeline
          {...listProps}
          stages={stages.filter(({ value }) => stage === '' || value === stage)}
          counts={stage_counts}
          isOutdated={list.isPreviousData}
          onSelectStage={(next) => onFilter({ stage: next })}
        />
      )
    return isPhone ? <LeadCards {...listProps} /> : <LeadTable {...listProps} />
  }

  return (
    <>
      <LeadFilterBar
        filters={filters}
        isPipeline={isPipeline}
        hasTeam={hasTeam}
        counts={getStageCounts(list)}
        onFilter={onFilter}
      />
      <ListOrStatus
        loadState={list}
        actionRunner={action}
        count={leads.length}
        totalCount={total}
        empty={
          showsWelcome ? (
            <ToolWelcome
              content={WELCOME}
              actions={[
                { label: 'Add a lead', onClick: () => onOpen('new') },
                { label: 'Ask Quorvin', onClick: () => onAsk(FIRST_STEPS_REQUEST) },
              ]}
            />
          ) : (
            NO_LEADS
          )
        }
        onClear={isFiltered && (() => onFilter({ search: '', stage: '' }))}
        clearHint={view === 'active' ? ONLY_OPEN_HINT : undefined}
      >
        <LeadSelectionBar
          list={list}
          filters={filters}
          selection={selection}
          selectedLeads={selectedLeads}
          busy={action.busy}
          actions={selectedLeadActions}
          onAsk={onAsk}
        />
        <div aria-busy={list.isPreviousData || action.busy} className="qv-gives-way">
          {renderLeads()}
        </div>
        <Pagination
          label="Leads"
          showsSinglePage
          buttonTexts={['Previous', 'Next']}
          disabled={list.isPreviousData}
          page={page}
          pages={has_more ? page + 1 : page}
          summary={getLeadPageSummary(page, leads.length, total)}
          onChange={(next) => onFilter({ page: next })}
        />
      </ListOrStatus>
    </>
  )
}

/**
 * Returns the number of leads in each stage, `'loading'`, or null if the service doesn't count
 * them.
 */
function getStageCounts({ data, loading, isPreviousData }: Loaded<LeadPage>) {
  if (!data) return loading ? 'loading' : null
  return isPreviousData && data.stage_counts ? 'loading' : data.stage_counts
}

function getLeadPageSummary(page: number, count: number, total: number): string {
  const leadCountOnPreviousPages = (page - 1) * PER_PAGE
  const range =
    total === 0
      ? '0 leads'
      : `${leadCountOnPreviousPages + 1}–${leadCountOnPreviousPages + count} of ${total}`
  return `${range} · Page ${page}`
}
