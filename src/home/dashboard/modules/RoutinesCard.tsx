import { useStore } from '../../../kit/data/index.ts'
import { UiIcon } from '../../../kit/icons/index.ts'
import { Button, List, Row } from '../../../kit/ui/index.ts'
import { useHome } from '../../useHome.ts'
import type { PinnedRoutine, RoutineFinding } from '../records.ts'
import { useDashboardSection } from '../useDashboardSection.ts'
import { useViewStore } from '../createDashboardViewStore.ts'
import { ModuleCard } from './ModuleCard.tsx'
import { ModuleNote } from './moduleParts.tsx'
import type { CardButton } from './moduleData.ts'
import { describeRoutineResult } from './selectors/routineFinding.ts'

const BUTTONS: readonly CardButton[] = [
  { label: 'All results', target: { panel: 'routineFindings' } },
  { label: 'Open Routines', target: { panel: 'routinesList' }, quiet: true },
  { label: 'Configure Pins', target: 'configure', quiet: true },
]

/** Shows the results of routines, and pinned routines with a button to run them. */
export function RoutinesCard() {
  const { findings, pinned } = useDashboardSection('routines')
  const isToday = findings.some(({ is_today }) => is_today)
  return (
    <ModuleCard buttons={BUTTONS}>
      <h3 className="qv-module-heading">{isToday ? "Today's results" : 'Recent results'}</h3>
      {findings.length === 0 && <ModuleNote>No Routine findings are available yet.</ModuleNote>}
      {findings.slice(0, 2).map((finding) => (
        <RoutineResult key={finding.id} finding={finding} />
      ))}
      {pinned.length > 0 ? (
        <List className="qv-pinned-routines">
          {pinned.slice(0, 3).map((routine) => (
            <PinnedRoutineRow key={routine.id} routine={routine} />
          ))}
        </List>
      ) : (
        <ModuleNote>Pin an active manual routine using Configure Pins.</ModuleNote>
      )}
    </ModuleCard>
  )
}

function RoutineResult({ finding }: { finding: RoutineFinding }) {
  const { host } = useHome()
  const { label, icon, tone, excerpt } = describeRoutineResult(finding)
  const onOpen = host.linkTo('routineRuns', finding.routine_id)
  const findingContent = (
    <>
      <b>{finding.routine_name}</b>
      <span className="qv-module-mark" data-tone={tone}>
        <UiIcon name={icon} />
        {label}
      </span>
      <span className="qv-routine-excerpt">{excerpt}</span>
      {onOpen && (
        <span className="qv-routine-more">
          View run history <UiIcon name="external" />
        </span>
      )}
    </>
  )
  return onOpen ? (
    <button
      type="button"
      className="qv-routine-result"
      aria-label={`Open run history for ${finding.routine_name}`}
      onClick={onOpen}
    >
      {findingContent}
    </button>
  ) : (
    <div className="qv-routine-result">{findingContent}</div>
  )
}

function PinnedRoutineRow({ routine }: { routine: PinnedRoutine }) {
  const { routineRunStore } = useViewStore()
  const run = useStore(routineRunStore, (runs) => runs[routine.id])
  return (
    <Row
      title={routine.name}
      note={
        run?.message && (
          <output
            className="qv-module-mark"
            data-tone={run.isError ? 'error' : 'success'}
            title={run.message}
          >
            {run.message}
          </output>
        )
      }
    >
      <Button
        size="small"
        tone="quiet"
        busy={run?.isRunning}
        aria-label={run?.isRunning ? undefined : `Run Now: ${routine.name}`}
        onClick={() => void routineRunStore.start(routine)}
      >
        {run?.isRunning ? 'Queuing…' : 'Run Now'}
      </Button>
    </Row>
  )
}
