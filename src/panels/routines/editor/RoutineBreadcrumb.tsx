import { useStore } from '../../../kit/data/index.ts'
import type { RoutineStore } from './createRoutineStore.ts'

interface BreadcrumbProps {
  visibleStore: RoutineStore
  coveredStores: readonly RoutineStore[]
  returnToRoutine: (store: RoutineStore) => void
  /** Returns to the panel from which the editor was opened, if there is one. */
  onBack: (() => void) | undefined
  /** Name of that panel. */
  previousPanel: string | undefined
}

/** Links from a routine to the routines that it covers, and to the previous panel. */
export function RoutineBreadcrumb(props: BreadcrumbProps) {
  const { visibleStore, coveredStores, returnToRoutine, onBack, previousPanel } = props
  const visibleName = useStore(visibleStore, ({ form }) => form.name)
  return (
    <nav aria-label="Routine edit breadcrumb" className="qv-routine-trail">
      {onBack && previousPanel && (
        <button type="button" onClick={onBack}>
          {previousPanel}
        </button>
      )}
      {coveredStores.map((store, index) => (
        <button key={index} type="button" onClick={() => returnToRoutine(store)}>
          {store.getName()}
        </button>
      ))}
      <span aria-current="page">{visibleName || 'Edit routine'}</span>
    </nav>
  )
}
