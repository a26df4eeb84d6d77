import type { PanelProps } from '../../../kit/panels/index.ts'
import { Button, Notice, PanelFrame } from '../../../kit/ui/index.ts'
import { formatCount } from '../../../lib/text.ts'
import { RoutineRunList } from './RoutineRunList.tsx'
import { RoutineRunReport } from './RoutineRunReport.tsx'
import type { RoutineRunHistory } from './runs.ts'
import { useRoutineRunHistory } from './useRoutineRunHistory.ts'
import '../routines.css'
import '../results/results.css'
import './runs.css'

export interface RoutineRunsPanelProps extends PanelProps {
  routineId: number
  onEdit: (id: number) => void
  onFiles: () => void
}

/** The run history of one routine. */
export default function RoutineRunsPanel(props: RoutineRunsPanelProps) {
  const { routineId, onEdit, onFiles, ...frame } = props
  const historyState = useRoutineRunHistory(routineId)
  const { list, action, openedRun, lastLoadedHistory } = historyState
  // If a search has failed, `list` has no data, but the panel keeps the routine's name and buttons.
  // The service calls routines "subagents".
  const routine = lastLoadedHistory?.subagent
  const name = routine?.name || 'Run history'
  const frameProps = {
    ...frame,
    toolGroup: 'automation',
    icon: 'refresh',
    label: 'Run history',
    noteLabel: 'Routine run information',
    title: name,
  } as const
  if (openedRun)
    return (
      <PanelFrame
        {...frameProps}
        note={`Result · Run #${openedRun.run_id}`}
        backLabel="Back to run history"
        onBack={historyState.closeRun}
        scrollKey={`run ${openedRun.run_id}`}
      >
        {list.error && <Notice tone="error">{list.error}</Notice>}
        <RoutineRunReport
          key={openedRun.run_id}
          run={openedRun}
          historyState={historyState}
          onFiles={onFiles}
        />
      </PanelFrame>
    )
  const isActive = routine?.status === 'active'
  return (
    <PanelFrame
      {...frameProps}
      note={lastLoadedHistory && describeRunHistory(routine, list.data?.pagination)}
      scrollKey="list"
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
              onClick={historyState.runAgain}
            >
              {action.isBusy('again') ? 'Queuing…' : 'Run again'}
            </Button>
          </>
        )
      }
    >
      <RoutineRunList routineId={routineId} historyState={historyState} />
    </PanelFrame>
  )
}

function describeRunHistory(
  routine: RoutineRunHistory['subagent'] | undefined,
  pagination: RoutineRunHistory['pagination'] | undefined,
): string {
  return [
    'Run history',
    routine?.review_depth === 'quick' && 'Quick screen · full matrix retained below',
    pagination?.total === 0 && 'no runs yet',
    pagination?.total &&
      `${pagination.first_item}–${pagination.last_item} of ${formatCount(pagination.total)}`,
  ]
    .filter(Boolean)
    .join(' · ')
}
