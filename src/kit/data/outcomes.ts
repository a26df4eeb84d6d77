import { use } from 'react'
import { WorkspaceContext } from '../context/PanelWorkspace.tsx'
import { createToasts } from './toasts.ts'

/** What came of presses in one panel. After a success errors speak of what was before, and go. */
export type Outcomes = ReturnType<typeof createOutcomes>

let moment = 0

export function createOutcomes() {
  const errors = new Map<() => void, number>()
  function clearThoseBefore(began: number) {
    for (const [clear, shown] of errors) if (shown < began) clear()
  }
  return {
    /** Calls `clear` after the next success that has begun since, and when the view changes. */
    follow(clear: () => void): () => void {
      errors.set(clear, ++moment)
      return () => void errors.delete(clear)
    },
    /** The result is for the end, if it was a success: what else has failed meanwhile still shows. */
    begin() {
      const began = ++moment
      return () => clearThoseBefore(began)
    },
    leaveView: () => clearThoseBefore(Infinity),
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
