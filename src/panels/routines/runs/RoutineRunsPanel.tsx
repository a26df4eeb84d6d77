import { use, useState } from 'react'
import { BehindContext, usePanelAdapter } from '../../../kit/context/index.ts'
import { useAction, useLoad, usePoll } from '../../../kit/data/index.ts'
import type { PanelProps } from '../../../kit/panels/index.ts'
import {
  alertAfterTyping,
  Button,
  confirmAction,
  Notice,
  PanelFrame,
  useToast,
} from '../../../kit/ui/index.ts'
import { messageOf } from '../../../lib/messageOf.ts'
import { formatCount } from '../../../lib/text.ts'
import { CANCEL_QUESTION, cancelRun } from '../routines.ts'
import { isUnfinished } from './outcome.ts'
import { RunList } from './RunList.tsx'
import { RunReport } from './RunReport.tsx'
import {
  FIRST_RUNS,
  loadRuns,
  requestAnnotatedTarget,
  runAgain,
  toggleFindingDeleted,
  toggleRunDeleted,
  type RoutineRun,
  type RoutineRunHistory,
  type RunsQuery,
} from './runs.ts'
import '../routines.css'
import '../results/results.css'
import './runs.css'

export interface RoutineRunsPanelProps extends PanelProps {
  routineId: number
  onEdit: (id: number) => void
  onFiles: () => void
}

export type RunHistory = ReturnType<typeof useRunHistory>

/** What became of one routine each time it ran. */
export default function RoutineRunsPanel(props: RoutineRunsPanelProps) {
  const { routineId, onEdit, onFiles, ...frame } = props
  const history = useRunHistory(routineId)
  const { list, action, opened, about } = history
  const routine = about?.subagent
  const name = routine?.name || 'Run history'
  const common = {
    ...frame,
    family: 'automation',
    icon: 'refresh',
    label: 'Run history',
    noteLabel: 'Routine run information',
    title: name,
  } as const
  if (opened)
    return (
      <PanelFrame
        {...common}
        note={`Result · Run #${opened.run_id}`}
        backLabel="Back to run history"
        onBack={history.close}
        subject={`run ${opened.run_id}`}
      >
        {list.error && <Notice tone="error">{list.error}</Notice>}
        <RunReport key={opened.run_id} run={opened} history={history} onFiles={onFiles} />
      </PanelFrame>
    )
  const isActive = routine?.status === 'active'
  return (
    <PanelFrame
      {...common}
      note={about && describe(about, list.data?.pagination)}
      subject="list"
      actions={
        routine && (
          <>
            <Button size="small" icon="edit" onClick={() => onEdit(routine.id)}>
              Edit routine
            </Button>
            <Button
              size="small"
              icon="play"
              title={isActive ? undefined : 'Activate this routine before running'}
              disabled={!isActive}
              busy={action.isBusy('again')}
              onClick={history.runAgain}
            >
              {action.isBusy('again') ? 'Queuing…' : 'Run again'}
            </Button>
          </>
        )
      }
    >
      <RunList routineId={routineId} history={history} />
    </PanelFrame>
  )
}

function describe(
  { subagent: routine }: RoutineRunHistory,
  shown: RoutineRunHistory['pagination'] | undefined,
): string {
  return [
    'Run history',
    routine?.review_depth === 'quick' && 'Quick screen · full matrix retained below',
    shown?.total === 0 && 'no runs yet',
    shown?.total && `${shown.first_item}–${shown.last_item} of ${formatCount(shown.total)}`,
  ]
    .filter(Boolean)
    .join(' · ')
}

function useRunHistory(routineId: number) {
  const [query, setQuery] = useState(FIRST_RUNS)
  /** As it was last known: newer runs may have pushed it off the page. */
  const [known, setKnown] = useState<RoutineRun | null>(null)
  /** The one that was read last, where the list goes on. */
  const [lastRead, setLastRead] = useState<number | null>(null)
  const action = useAction()
  const say = useToast('heard')
  /** Its editor may lie before it. */
  const isBehind = use(BehindContext)
  const list = useLoad(
    ['routine runs', routineId, query],
    (signal) => loadRuns(routineId, query, signal),
    { keepOld: true, reloadOn: isBehind ? ['routines'] : [] },
  )
  const { runs = [], pagination } = list.data ?? {}
  /** What is true of the routine whatever is searched for: a failed search doesn't take it away. */
  const [last, setLast] = useState<{ of: number; answer: RoutineRunHistory } | null>(null)
  if (list.data && !list.outdated && list.data !== last?.answer)
    setLast({ of: routineId, answer: list.data })
  const opened = known && (runs.find(({ run_id }) => run_id === known.run_id) ?? known)
  if (opened !== known) setKnown(opened)
  // The list has become shorter.
  const lastPage = Math.max(1, pagination?.last_page ?? query.page)
  if (!list.outdated && query.page > lastPage) setQuery({ ...query, page: lastPage })

  usePoll(list.reload, { everyMs: 3000, when: runs.some(isUnfinished) })
  usePanelAdapter({
    view: opened ? 'run_detail' : 'runs',
    filters: {
      search: query.q,
      significance: query.significance,
      date_from: query.from,
      date_to: query.to,
      page: query.page,
      archived: query.include_archived,
    },
    selected: { run_id: opened?.run_id ?? null },
    loading: list.loading,
  })

  /** What was refused is told at once, since its button may be far from any line for errors. */
  const act = (name: string, work: () => Promise<unknown>, onDone?: () => void) =>
    void action.run(name, async () => {
      try {
        await work()
        onDone?.()
      } catch (failure) {
        const routine = last?.answer.subagent?.name
        alertAfterTyping([routine, messageOf(failure)].filter(Boolean).join(': '))
      }
      await list.reload()
    })
  return {
    list,
    about: last?.of === routineId ? last.answer : undefined,
    action,
    query,
    ask: (part: Partial<RunsQuery>) => setQuery({ ...query, page: 1, ...part }),
    /** The page size stays. */
    reset: () => setQuery({ ...FIRST_RUNS, per_page: query.per_page }),
    opened,
    lastRead,
    open(run: RoutineRun) {
      setLastRead(run.run_id)
      setKnown(run)
    },
    close: () => setKnown(null),
    runAgain: () =>
      act('again', async () => say(await runAgain(routineId, last?.answer.counts.total ?? null))),
    cancel({ run_id }: RoutineRun) {
      if (confirmAction(CANCEL_QUESTION)) act(`cancel ${run_id}`, () => cancelRun(run_id))
    },
    annotate(run: RoutineRun) {
      if (confirmAction(REGENERATE))
        act(`annotate ${run.run_id}`, () => requestAnnotatedTarget(run))
    },
    toggleFinding: (run: RoutineRun) =>
      act(`finding ${run.memory_id}`, () => toggleFindingDeleted(run)),
    toggleRun: (run: RoutineRun) =>
      act(
        `run ${run.run_id}`,
        () => toggleRunDeleted(run),
        () => {
          say(run.run_archived_at ? 'Restored.' : 'Deleted.')
          setKnown((current) => (current?.run_id === run.run_id ? null : current))
        },
      ),
  }
}

const REGENERATE =
  'Regenerate the annotated target PDF for this run? The prior output will remain in file history.'
