/*
 * Renders one routine with its key facts, its action buttons and, on demand, its steps. The
 * component keeps no state: whether a button is busy and whether the steps are open come from
 * `listActions`, and clicks go back there with the routine or its id. The step toggle is rendered
 * only for a multi-step routine that has steps, because the toggle would otherwise return a dash,
 * which is meant for a table cell.
 */
import { Badge, Button, Card, IconButton } from '../../../kit/ui/index.ts'
import { formatCountWithNoun, titleCaseKey } from '../../../lib/text.ts'
import { formatTimeAgoIfValid, type Routine } from '../routines.ts'
import type { RoutineListActions } from './MyRoutines.tsx'
import { RoutineSteps, ToggleRoutineStepsButton } from './RoutineSteps.tsx'
import { getRoutineRunAvailability } from './RoutineTable.tsx'
import { ROUTINE_STATUS_COLORS, RoutineRunInProgress } from './RoutineRunInProgress.tsx'

interface RoutineCardProps {
  routine: Routine
  /**
   * The names passed to `isBusy`, such as `run 12`, `test 12` and `delete 12` for routine 12, must
   * match the ones that createRoutineActions gives its actions. Otherwise a button wouldn't show
   * that its action is pending.
   */
  listActions: RoutineListActions
}

/** A routine as a card, for panels that are too narrow for the table. */
export function RoutineCard({ routine, listActions }: RoutineCardProps) {
  // Empty parts drop out of the note: without an output destination there is no arrow, and without
  // `lastRun` the run count stands alone.
  const { id, name, slug, status, trigger_type, output_destination, runs, lastRun } = routine
  // A run in flight blocks only its own kind. During a dry test of an active routine, Run stays
  // enabled, while Dry test is disabled and its tooltip says why.
  const { canRun, canTest, runHint, testHint } = getRoutineRunAvailability(routine)
  return (
    <Card
      className="qv-auto-routine-card"
      data-qv-record={`routine ${id}`}
      title={name}
      onOpen={() => listActions.onEdit(id)}
      endContent={<Badge tone={ROUTINE_STATUS_COLORS[status]}>{titleCaseKey(status)}</Badge>}
      note={[
        slug,
        titleCaseKey(trigger_type),
        output_destination && `→ ${titleCaseKey(output_destination)}`,
        `${formatCountWithNoun(runs, 'run')}${lastRun ? `, ${formatTimeAgoIfValid(lastRun)}` : ''}`,
      ]
        .filter(Boolean)
        .join(' · ')}
      actions={
        <>
          <Button
            size="small"
            icon="play"
            className="qv-routine-run"
            title={runHint}
            disabled={!canRun}
            busy={listActions.isBusy(`run ${id}`)}
            onClick={() => listActions.run(routine)}
          >
            Run
          </Button>
          <Button
            size="small"
            icon="flask"
            className="qv-routine-test"
            title={testHint}
            disabled={!canTest}
            busy={listActions.isBusy(`test ${id}`)}
            onClick={() => listActions.run(routine, { isDryRun: true })}
          >
            Dry test
          </Button>
          <IconButton
            icon="clock"
            label={`Runs: ${name}`}
            title="Runs"
            onClick={() => listActions.onShowRuns(id)}
          />
          <IconButton
            icon="edit"
            className="qv-routine-edit"
            label={`Edit: ${name}`}
            title="Edit"
            onClick={() => listActions.onEdit(id)}
          />
          <IconButton
            icon="delete"
            className="qv-routine-delete"
            label={`Delete: ${name}`}
            title="Delete"
            busy={listActions.isBusy(`delete ${id}`)}
            onClick={() => listActions.remove(routine)}
          />
        </>
      }
    >
      <RoutineRunInProgress routine={routine} listActions={listActions} />
      {routine.isMultiStep && routine.steps.length > 0 && (
        <div>
          <ToggleRoutineStepsButton routine={routine} listActions={listActions} />
          {listActions.isExpanded(id) && (
            <RoutineSteps routine={routine} onEdit={listActions.onEdit} />
          )}
        </div>
      )}
    </Card>
  )
}
