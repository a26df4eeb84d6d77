import { use } from 'react'
import { WorkspaceContext } from '../context/panelContexts.ts'
import { createToasts } from './toasts.ts'

/** So long an error stays whatever is pressed next: whoever clears a list would never see it. */
export const READ_MS = 5000

/** What came of presses in one panel. After a success errors speak of what was before, and go. */
export type Outcomes = ReturnType<typeof createOutcomes>

export function createOutcomes() {
  const errors = new Map<() => void, number>()
  function clearThoseUntil(moment: number) {
    for (const [clear, shown] of errors) if (shown <= moment) clear()
  }
  return {
    /** Calls `clear` after a success that has begun once the error was read, and when the view changes. */
    follow(clear: () => void): () => void {
      errors.set(clear, performance.now())
      return () => void errors.delete(clear)
    },
    /** The result is for the end, if it was a success: what else has failed meanwhile still shows. */
    begin() {
      const began = performance.now()
      return () => clearThoseUntil(began - READ_MS)
    },
    leaveView: () => clearThoseUntil(Infinity),
    toasts: createToasts(),
  }
}

const ofPanels = new WeakMap<object, Outcomes>()
const ofPage = createOutcomes()

/** Those of the panel around, or of the page. */
export function useOutcomes(): Outcomes {
  const panel = use(WorkspaceContext)
  if (!panel) return ofPage
  const known = ofPanels.get(panel) ?? createOutcomes()
  ofPanels.set(panel, known)
  return known
}
