/*
 * Writes three things into the market store: the research runs, the keys of dismissed notices and
 * the businesses whose people are visible. Dismissed keys also go to session storage, where
 * `dismissedNotices` reads them back, with an empty list as fallback.
 */
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import { sessionStore } from '../../../lib/storage.ts'
import type { ResearchRun } from '../records.ts'
import type { MarketStore } from '../state.ts'

const DISMISSED = 'qv:mi:dismissed'
const MAX_DISMISSED = 100

const isKeyList = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every((key) => typeof key === 'string')

export const dismissedNotices = (): readonly string[] =>
  sessionStore.readJson(DISMISSED, isKeyList) ?? []

/** Research that runs on the server, and the notices about it. */
export function createRuns(
  { getState, setState }: MarketStore,
  onUpdate: (runs: readonly ResearchRun[]) => void,
) {
  return {
    markRunsUnreachable: () => setState({ areRunsUnreachable: true }),
    /** Only changes the state if the runs are different. */
    updateRuns(runs: readonly ResearchRun[]) {
      if (getState().areRunsUnreachable) setState({ areRunsUnreachable: false })
      if (!sameJsonContent(getState().runs, runs)) setState({ runs })
      onUpdate(runs)
    },
    /** Hides these notices until their content changes. */
    dismiss(keys: readonly string[]) {
      // Keeps the newest 100 keys: with 98 stored and 4 added, the 2 oldest drop out and their
      // notices can show again. Repeated keys aren't merged, so they count towards the limit.
      const dismissed = [...getState().dismissed, ...keys].slice(-MAX_DISMISSED)
      sessionStore.writeJson(DISMISSED, dismissed)
      setState({ dismissed })
    },
    setPeopleVisible(resultId: number, isVisible: boolean) {
      const { visiblePeople } = getState()
      if (visiblePeople.has(resultId) === isVisible) return
      // Changes a copy, because the current set still belongs to the present state.
      const next = new Set(visiblePeople)
      if (isVisible) next.add(resultId)
      else next.delete(resultId)
      setState({ visiblePeople: next })
    },
  }
}
