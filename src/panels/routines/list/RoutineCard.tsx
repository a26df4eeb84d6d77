import { Badge, Button, Card, IconButton } from '../../../kit/ui/index.ts'
import { plural, titleCaseKey } from '../../../lib/text.ts'
import { formatAge, type Routine } from '../routines.ts'
import type { RoutineListActions } from './MyRoutines.tsx'
import { RoutineSteps, StepsToggle } from './RoutineSteps.tsx'
import { getRunAvailability } from './RoutineTable.tsx'
import { ROUTINE_STATUS_COLORS, RunInProgress } from './RunInProgress.tsx'

interface RoutineCardProps {
  routine: Routine
  listing: RoutineListActions
}

/** A routine as a card, for panels that are too narrow for the table. */
export function RoutineCard({ routine, listing }: RoutineCardProps) {
  const { id, name, slug, status, trigger_type, output_destination, runs, lastRun } = routine
  const { canRun, canTest, runHint, testHint } = getRunAvailability(routine)
  return (
    <Card
      className="qv-auto-routine-card"
      data-qv-record={`routine ${id}`}
      title={name}
      onOpen={() => listing.onEdit(id)}
      endContent={
        <Badge pill tone={ROUTINE_STATUS_COLORS[status]}>
          {titleCaseKey(status)}
        </Badge>
      }
      note={[
        slug,
        titleCaseKey(trigger_type),
        output_destination && `→ ${titleCaseKey(output_destination)}`,
        `${plural(runs, 'run')}${lastRun ? `, ${formatAge(lastRun)}` : ''}`,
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
            busy={listing.isBusy(`run ${id}`)}
            onClick={() => listing.run(routine, false)}
          >
            Run
          </Button>
          <Button
            size="small"
            icon="flask"
            className="qv-routine-test"
            title={testHint}
            disabled={!canTest}
            busy={listing.isBusy(`test ${id}`)}
            onClick={() => listing.run(routine, true)}
          >
            Dry test
          </Button>
          <IconButton
            icon="clock"
            label={`Runs: ${name}`}
            title="Runs"
            onClick={() => listing.onRuns(id)}
          />
          <IconButton
            icon="edit"
            className="qv-routine-edit"
            label={`Edit: ${name}`}
            title="Edit"
            onClick={() => listing.onEdit(id)}
          />
          <IconButton
            icon="delete"
            className="qv-routine-delete"
            label={`Delete: ${name}`}
            title="Delete"
            busy={listing.isBusy(`delete ${id}`)}
            onClick={() => listing.remove(routine)}
          />
        </>
      }
    >
      <RunInProgress routine={routine} listing={listing} />
      {routine.isMultiStep && routine.steps.length > 0 && (
        <div>
          <StepsToggle routine={routine} listing={listing} />
          {listing.isExpanded(id) && <RoutineSteps routine={routine} onEdit={listing.onEdit} />}
        </div>
      )}
    </Card>
  )
}
