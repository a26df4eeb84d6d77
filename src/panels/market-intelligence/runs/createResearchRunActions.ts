import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import { sessionStore } from '../../../lib/storage.ts'
import type { ResearchRun } from '../records.ts'
import type { MarketStore } from '../state.ts'

const DISMISSED_STORAGE_KEY = 'qv:mi:dismissed'
const MAX_DISMISSED = 100

const isStringArray = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every((key) => typeof key === 'string')

export const dismissedNotices = (): readonly string[] =>
  sessionStore.readJson(DISMISSED_STORAGE_KEY, isStringArray) ?? []

/**
 * Creates the actions that store the latest status of research, which runs on the server, and those
 * that dismiss notices about it.
 */
export function createResearchRunActions(
  { getState, setState }: MarketStore,
  onUpdate: (runs: readonly ResearchRun[]) => void,
) {
  return {
    markRunsUnreachable: () => setState({ areRunsUnreachable: true }),
    /**
     * Stores the latest status of all research on the server. If nothing has changed, components
     * don't re-render.
     */
    updateRuns(runs: readonly ResearchRun[]) {
      if (getState().areRunsUnreachable) setState({ areRunsUnreachable: false })
      if (!sameJsonContent(getState().runs, runs)) setState({ runs })
      onUpdate(runs)
    },
    /** Hides notices until the status of their research changes. */
    dismissNotices(keys: readonly string[]) {
      const dismissed = [...getState().dismissed, ...keys].slice(-MAX_DISMISSED)
      sessionStore.writeJson(DISMISSED_STORAGE_KEY, dismissed)
      setState({ dismissed })
    },
    /**
     * Stores whether the people of a business are displayed. Notices about their contact lookups
     * then appear next to them.
     */
    setPeopleVisible(businessId: number, isVisible: boolean) {
      const { visiblePeople } = getState()
      if (visiblePeople.has(businessId) === isVisible) return
      const next = new Set(visiblePeople)
      if (isVisible) next.add(businessId)
      else next.delete(businessId)
      setState({ visiblePeople: next })
    },
  }
}
