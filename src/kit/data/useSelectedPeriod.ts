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
export function useSelectedPeriod<Time>(getCurrentPeriod: (now: Date) => Time) {
  const workspace = use(WorkspaceContext)
  const current = useClock(60_000, (now) => getCurrentPeriod(new Date(now)))
  const hasEdits = useClock(60_000, () => workspace?.hasEdits() ?? false)
  const [selection, setSelection] = useState({ time: current, current })
  if (current !== selection.current && !hasEdits)
    setSelection({
      time: sameJsonContent(selection.time, selection.current) ? current : selection.time,
      current,
    })
  return [selection.time, (time: Time) => setSelection((latest) => ({ ...latest, time }))] as const
}
