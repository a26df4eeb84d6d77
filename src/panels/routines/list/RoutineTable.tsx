/*
 * Lays out routines as table rows and decides when a routine may be run or tested. The table keeps
 * no state: the sort order, the expanded rows and the pending actions come in through props, and
 * changes are reported through callbacks. Steps appear below a row when its toggle has marked the
 * routine as expanded in `listActions`. The card layout takes its run and test rules from here as
 * well, so both layouts enable the same buttons.
 */
import {
  Badge,
  HintText,
  IconButton,
  Table,
  type Column,
  type TableSort,
} from '../../../kit/ui/index.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import { formatTimeAgoIfValid, type Routine } from '../routines.ts'
import type { RoutineListActions } from './MyRoutines.tsx'
import { ROUTINE_STATUS_COLORS, RoutineRunInProgress } from './RoutineRunInProgress.tsx'
import { ToggleRoutineStepsButton, RoutineSteps } from './RoutineSteps.tsx'

interface RoutineTableProps {
  routines: readonly Routine[]
  listActions: RoutineListActions
  sort: TableSort | null
  onSort: (sort: TableSort) => void
}

export function RoutineTable({ routines, listActions, sort, onSort }: RoutineTableProps) {
  // The columns are built during rendering because some cells need the current `listActions`, for
  // example to show a pending cancellation. `sortBy` holds the key of a field rather than the
  // column's title; columns without it are Steps and Runs.
  const columns: Column<Routine>[] = [
    {
      name: 'Name / Slug',
      sortBy: 'name',
      cell: ({ id, name }) => <strong data-qv-record={`routine ${id}`}>{name}</strong>,
      note: ({ slug, isMultiStep }) => (
        <HintText>
          {slug}
          {isMultiStep && (
            <>
              {' · '}
              <span className="qv-routine-phrase">Multi-step</span>
            </>
          )}
        </HintText>
      ),
    },
    {
      name: 'Steps',
      // The toggle itself returns a dash for a routine without steps, so this cell needs no check.
      cell: (routine) => <ToggleRoutineStepsButton routine={routine} listActions={listActions} />,
    },
    {
      name: 'Trigger',
      sortBy: 'trigger_type',
      cell: (routine) => <CellText text={titleCaseKey(routine.trigger_type)} />,
    },
    {
      name: 'Output',
      sortBy: 'output_destination',
      // The fallback uses `||`, so that an empty text becomes a dash too, not just a missing one.
      cell: (routine) => <CellText text={titleCaseKey(routine.output_destination) || '—'} />,
    },
    {
      name: 'Status',
      sortBy: 'status',
      // The status belongs to the routine and the second badge to its current run. An active
      // routine can therefore show both, and the second one disappears when nothing is in flight.
      cell: (routine) => (
        <div className="qv-routine-status">
          <Badge tone={ROUTINE_STATUS_COLORS[routine.status]}>{titleCaseKey(routine.status)}</Badge>
          <RoutineRunInProgress routine={routine} listActions={listActions} />
        </div>
      ),
    },
    { name: 'Runs', align: 'end', cell: ({ runs }) => runs },
    {
      name: 'Last Run',
      sortBy: 'updated_at',
      cell: ({ lastRun }) => (
        <span className="qv-routine-phrase">
          {lastRun ? formatTimeAgoIfValid(lastRun) : 'never'}
        </span>
      ),
    },
  ]
  return (
    <Table
      className="qv-routine-table"
      label="Routines"
      entries={routines}
      columns={columns}
      getName={({ name }) => name}
      onOpen={({ id }) => listActions.onEdit(id)}
      sort={sort}
      onSort={onSort}
      contentBelowRow={(routine) =>
        listActions.isExpanded(routine.id) && (
          <RoutineSteps routine={routine} onEdit={listActions.onEdit} />
        )
      }
      actions={(routine) => <RoutineRowActions routine={routine} listActions={listActions} />}
    />
  )
}

const CellText = ({ text }: { text: string }) => <span className="qv-routine-word">{text}</span>

interface RoutineProps {
  routine: Routine
  listActions: RoutineListActions
}

/**
 * The busy names and calls here match those in RoutineCard. A change to one of them belongs in
 * both places, or the two layouts will behave differently.
 */
function RoutineRowActions({ routine, listActions }: RoutineProps) {
  const { id, name } = routine
  const { canRun, canTest, runHint, testHint } = getRoutineRunAvailability(routine)
  return (
    <>
      <IconButton
        icon="play"
        className="qv-routine-run"
        label={`Run now: ${name}`}
        title={runHint}
        disabled={!canRun}
        busy={listActions.isBusy(`run ${id}`)}
        onClick={() => listActions.run(routine)}
      />
      <IconButton
        icon="flask"
        className="qv-routine-test"
        label={`Dry test: ${name}`}
        title={testHint}
        disabled={!canTest}
        busy={listActions.isBusy(`test ${id}`)}
        onClick={() => listActions.run(routine, { isDryRun: true })}
      />
      <IconButton
        icon="edit"
        className="qv-routine-edit"
        label={`Edit: ${name}`}
        title="Edit"
        onClick={() => listActions.onEdit(id)}
      />
      <IconButton
        icon="clock"
        label={`Runs: ${name}`}
        title="Runs"
        onClick={() => listActions.onShowRuns(id)}
      />
      <IconButton
        icon="delete"
        className="qv-routine-delete"
        label={`Delete: ${name}`}
        title="Soft-delete this routine. Will be refused if other routines depend on it."
        busy={listActions.isBusy(`delete ${id}`)}
        onClick={() => listActions.remove(routine)}
      />
    </>
  )
}

/** Returns whether a routine can be run and tested now, with the tooltips of both buttons. */
export function getRoutineRunAvailability({ status, inFlight }: Routine) {
  const isActive = status === 'active'
  // A queued run counts as well, since only `isDry` is compared.
  const isTesting = inFlight?.isDry === true
  // Compares with false instead of negating: without a run in flight, `inFlight?.isDry` is
  // undefined, and a negation would treat that as a real run.
  const isRunning = inFlight?.isDry === false
  // An inactive status takes precedence in both hints. A paused routine with a real run still in
  // flight gets “Activate this routine before running”, not “Already running”. An active routine
  // with a real run in flight has `canRun` false and `canTest` true.
  return {
    canRun: isActive && !isRunning,
    canTest: isActive && !isTesting,
    runHint: !isActive
      ? 'Activate this routine before running'
      : isRunning
        ? 'Already running'
        : 'Queue the routine and deliver to its configured destination',
    testHint: !isActive
      ? 'Activate this routine before testing'
      : isTesting
        ? 'Test already running'
        : 'Run without delivering to its output destination',
  }
}
