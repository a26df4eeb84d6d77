import { useMemo } from 'react'
import { useStore } from '../../kit/data/index.ts'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'
import { useDashboard, useHome } from '../useHome.ts'
import type { DashboardState } from './createDashboardStore.ts'
import { getDashboardSection, type SectionName, type Sections } from './records.ts'

/** Returns a section of the dashboard. Re-renders only when the section has changed. */
export const useDashboardSection = <Name extends SectionName>(name: Name): Sections[Name] =>
  // `useDashboard` compares the fields of an object one by one. In an array, the section is a
  // single item, so it is compared by reference. It is a new object only if its content has
  // changed.
  useDashboard(({ sections }) => [getDashboardSection(sections, name)] as const)[0]

/** Returns a section of the dashboard, with defaults for missing values. */
type GetSection = <Name extends SectionName>(name: Name) => Sections[Name]

/**
 * Pure function that computes what a module shows from the dashboard's sections and the current
 * time.
 */
export type Selector<Selected> = (getSection: GetSection, now: Date) => Selected

/** Returns the result of a selector. Re-renders only when the result has changed. */
export function useDashboardSelector<Selected>(select: Selector<Selected>): Selected {
  const { dashboard } = useHome()
  const selectCached = useMemo(() => memoizeDashboardSelector(select), [select])
  return useStore(dashboard, selectCached)
}

function memoizeDashboardSelector<Selected>(select: Selector<Selected>) {
  let lastState: DashboardState | undefined
  let selected: Selected
  return (state: DashboardState): Selected => {
    if (state.sections === lastState?.sections && state.now === lastState.now) return selected
    const isFirst = !lastState
    lastState = state
    const next = select((name) => getDashboardSection(state.sections, name), new Date(state.now))
    if (isFirst || !sameJsonContent(selected, next)) selected = next
    return selected
  }
}
