/*
 * Loads the routine list once for both tabs and keeps it up to date while runs or setups are in
 * progress. Changes to the filters lead to a new load, and the loaded list drives two polls: one
 * for runs in flight, one for setups. When the runs in the list change, the results are reloaded
 * too, if their tab is showing. An opened result replaces the whole panel, tabs included.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useLoad, usePoll } from '../../../kit/data/index.ts'
import type { PanelProps } from '../../../kit/panels/index.ts'
import { PanelFrame, PanelTabs, ToolHint, useIsPhone } from '../../../kit/ui/index.ts'
import { HINT } from '../intro.ts'
import { OpenedRoutineResult } from '../results/OpenedRoutineResult.tsx'
import { RoutineResults } from '../results/RoutineResults.tsx'
import { useRoutineResults } from '../results/useRoutineResults.ts'
import { formatCount } from '../../../lib/text.ts'
import { loadRoutines, type Routine, type RoutineFilters, type RoutineList } from '../routines.ts'
import { MyRoutines } from './MyRoutines.tsx'
import { isRoutineSetupRunning } from './preparations.ts'
import { usePollRunningRoutines } from './usePollRunningRoutines.ts'

type Tab = 'results' | 'routines'

export interface RoutinesPanelProps extends PanelProps {
  tab: Tab
  personaName: string
  onTab: (tab: Tab) => void
  /** Opens the editor for a routine. Null creates a new one. */
  onEdit: (id: number | null) => void
  onShowRuns: (id: number) => void
  onFiles: () => void
}

const TABS = [
  { value: 'results', label: 'Routine Results' },
  { value: 'routines', label: 'My Routines' },
] as const

/**
 * Also the value that a reset returns to, when `onFilter` is called without a part.
 */
const NO_FILTERS: RoutineFilters = { search: '', status: '', trigger: '', type: '', sort: null }

/** Panel with two tabs: the results of routines, and the user's routines themselves. */
export default function RoutinesPanel(props: RoutinesPanelProps) {
  // `frame` keeps the remaining panel props. They go to whichever frame is rendered, the panel's
  // own or that of an opened result.
  const { tab, personaName, onTab, onEdit, onShowRuns, onFiles, ...frame } = props
  const isPhone = useIsPhone()
  const [filters, setFilters] = useState(NO_FILTERS)
  // The filters are part of the key as well as the request, so that lists for different filters
  // aren't mixed up.
  const list = useLoad(['routines', filters], (signal) => loadRoutines(filters, signal), {
    keepPreviousData: true,
    reloadOn: ['routines'],
  })
  // Called on both tabs, as hooks must be. The argument tells it whether the results are showing.
  const resultsState = useRoutineResults(tab === 'results')
  // Until the first load there is no data. The empty defaults then keep both polls off.
  const { routines = [], preparations = [] } = list.data ?? {}
  // Show when a running routine has ended.
  usePollRunningRoutines(
    routines.some(({ inFlight }) => inFlight),
    list,
  )
  // A run that has started or ended may have created new results.
  useCallWhenRunsChange(routines, () => {
    if (tab === 'results') void resultsState.list.reload()
  })
  // Show the progress of routines that the service is still setting up.
  usePoll(list.reload, { everyMs: 3000, enabled: preparations.some(isRoutineSetupRunning) })
  // `sort` is left out of what the adapter receives.
  const { search, status, trigger, type } = filters
  usePanelAdapter({
    view: tab,
    filters: { search, status, trigger, type },
    loading: list.loading,
  })

  // This return has to come after all hooks above. If it came earlier, opening a result would
  // change the number of hooks between renders, which React doesn't allow.
  if (tab === 'results' && resultsState.opened)
    return <OpenedRoutineResult {...frame} resultsState={resultsState} onFiles={onFiles} />
  const openNewRoutine = () => onEdit(null)
  // Shown beside the tabs on wide screens, but inside the content of the current tab on phones.
  const routinesHelpHint = (
    <ToolHint
      content={HINT}
      intro={
        <p>
          Routines are tasks {personaName} does on its own. Watch for new emails or website changes,
          pull together proposals or weekly summaries, compare data across your tools and the news,
          notify you when something matters. Click <strong>+ New Routine</strong> and describe what
          you want in plain English.
        </p>
      }
    />
  )
  return (
    <PanelFrame
      {...frame}
      toolGroup="automation"
      icon="refresh"
      title="Routines"
      note={list.data && describeRoutineCounts(list.data)}
      noteLabel="Routine totals"
      addButton={{ label: 'New Routine', onClick: openNewRoutine }}
      scrollKey={tab}
      subheader={
        <PanelTabs
          label="Routines views"
          value={tab}
          onChange={onTab}
          options={TABS}
          endContent={!isPhone && routinesHelpHint}
        />
      }
    >
      {tab === 'results' ? (
        <RoutineResults
          resultsState={resultsState}
          onCreate={openNewRoutine}
          help={isPhone && routinesHelpHint}
        />
      ) : (
        <>
          {isPhone && routinesHelpHint}
          <MyRoutines
            list={list}
            filters={filters}
            onFilter={(part) => setFilters(part ? { ...filters, ...part } : NO_FILTERS)}
            personaName={personaName}
            onEdit={onEdit}
            onShowRuns={onShowRuns}
          />
        </>
      )}
    </PanelFrame>
  )
}

/** Calls the function when a run has started or ended, or when the list shows other routines. */
function useCallWhenRunsChange(routines: readonly Routine[], onRunsChange: () => void) {
  // Joins the inner arrays as text, so that equal content gives an equal key even if the array is
  // new. Routine 12 with 3 runs and run 88 in flight gives “12,3,88”; once that run is gone and
  // counted, it gives “12,4,”.
  const runsKey = routines.map(({ id, runs, inFlight }) => [id, runs, inFlight?.id]).join(' ')
  const lastRunsKey = useRef(runsKey)
  // Lets the effect call the latest callback, with the current tab, without depending on it. As a
  // dependency, the callback would restart the effect in each render.
  const reportChange = useEffectEvent(onRunsChange)
  useEffect(() => {
    // The key is empty until the routines have loaded.
    if (lastRunsKey.current && lastRunsKey.current !== runsKey) reportChange()
    // Stored after the comparison, and also when nothing was reported, so that the first loaded
    // list becomes the baseline.
    lastRunsKey.current = runsKey
  }, [runsKey])
}

function describeRoutineCounts({ stats }: RoutineList): string {
  const { total, active, draft, paused, preparing, setup_failed } = stats
  // The first four counts appear even at zero, the last two only above it. With 5 routines, of
  // which 3 are active, 1 is a draft and 1 is paused, and one failed setup, the note ends in “1
  // paused · 1 setup failed”.
  return [
    `${formatCount(total)} total`,
    `${formatCount(active)} active`,
    `${formatCount(draft)} draft`,
    `${formatCount(paused)} paused`,
    preparing > 0 && `${preparing} preparing`,
    setup_failed > 0 && `${setup_failed} setup failed`,
  ]
    .filter(Boolean)
    .join(' · ')
}
