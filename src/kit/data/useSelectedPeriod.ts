import { use, useState } from 'react'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'
import { WorkspaceContext } from '../context/panelContexts.ts'
import { useClock } from './useClock.ts'

/**
 * The selected day or month:
 * `const [month, setMonth] = useSelectedPeriod((now) => getWeekOrMonthPeriod('month', now))`. While
 * today or the current month is selected, the selection changes when the next one begins, but not
 * during unsaved edits.
 */
export function useSelectedPeriod<Period>(getCurrentPeriod: (now: Date) => Period) {
  const workspace = use(WorkspaceContext)
  const current = useClock(60_000, (now) => getCurrentPeriod(new Date(now)))
  const hasEdits = useClock(60_000, () => workspace?.hasEdits() ?? false)
  /** `appliedCurrent` is older than `current` while a change has to wait for unsaved edits. */
  const [state, setState] = useState({ selected: current, appliedCurrent: current })
  const { selected, appliedCurrent } = state
  // `useClock` returns the same object until its content changes.
  if (current !== appliedCurrent && !hasEdits) {
    const wasCurrentSelected = sameJsonContent(selected, appliedCurrent)
    setState({ selected: wasCurrentSelected ? current : selected, appliedCurrent: current })
  }
  const selectPeriod = (period: Period) => setState((latest) => ({ ...latest, selected: period }))
  return [selected, selectPeriod] as const
}
