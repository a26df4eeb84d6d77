import { useStore } from '../../../kit/data/index.ts'
import type { RoutineStore } from './createRoutineStore.ts'

interface BreadcrumbProps {
  visibleRoutine: RoutineStore
  coveredRoutines: readonly RoutineStore[]
  returnToRoutine: (routine: RoutineStore) => void
  /** Returns to the panel from which the editor was opened, if there is one. */
  onLeaveEditor: (() => void) | undefined
  /** Name of that panel. */
  previousPanel: string | undefined
}

/** Links from a routine to the routines that it covers, and to the previous panel. */
export function RoutineBreadcrumb(props: BreadcrumbProps) {
  const { visibleRoutine, coveredRoutines, returnToRoutine, onLeaveEditor, previousPanel } = props
  const visibleName = useStore(visibleRoutine, ({ form }) => form.name)
  return (
    <nav aria-label="Routine edit breadcrumb" className="qv-routine-trail">
      {onLeaveEditor && previousPanel && (
        <button type="button" onClick={onLeaveEditor}>
          {previousPanel}
        </button>
      )}
      {coveredRoutines.map((routine, index) => (
        <button key={index} type="button" onClick={() => returnToRoutine(routine)}>
          {routine.getName()}
        </button>
      ))}
      <span aria-current="page">{visibleName || 'Edit routine'}</span>
    </nav>
  )
}
