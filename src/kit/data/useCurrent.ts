import { use, useState } from 'react'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'
import { WorkspaceContext } from '../context/panelContexts.ts'
import { useClock } from './useClock.ts'

/**
 * The day or month that is shown, with a way to turn to another:
 * `const [month, setMonth] = useCurrent((now) => periodOf('month', now))`. Whoever looks at today's
 * goes along when the next one begins, but never while something is typed in the panel.
 */
export function useCurrent<Time>(read: (now: Date) => Time) {
  const workspace = use(WorkspaceContext)
  const current = useClock(60_000, (now) => read(new Date(now)))
  const isEdited = useClock(60_000, () => workspace?.hasEdits() ?? false)
  const [shown, setShown] = useState({ time: current, current })
  if (current !== shown.current && !isEdited)
    setShown({
      time: sameJsonContent(shown.time, shown.current) ? current : shown.time,
      current,
    })
  return [shown.time, (time: Time) => setShown((known) => ({ ...known, time }))] as const
}
