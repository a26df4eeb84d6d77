import { useMemo } from 'react'
import { useStore } from '../../kit/data/index.ts'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'
import { useDashboard, useHome } from '../useHome.ts'
import type { DashboardState } from './createDashboard.ts'
import { readSection, type SectionName, type Sections } from './records.ts'

/** Returns a section of the dashboard. Re-renders only when the section has changed. */
export const useSection = <Name extends SectionName>(name: Name): Sections[Name] =>
  // Inside an array, the section is compared by identity. The object only changes with its content.
  useDashboard(({ sections }) => [readSection(sections, name)] as const)[0]

/** Returns any section, with defaults for everything that is missing. */
type SectionReader = <Name extends SectionName>(name: Name) => Sections[Name]

/** Returns what a module shows. A pure function of the sections and the time. */
export type Selector<Selected> = (read: SectionReader, now: Date) => Selected

/** Returns the selected data. Re-renders only when that has changed. */
export function useSelector<Selected>(select: Selector<Selected>): Selected {
  const { dashboard } = useHome()
  const selectCached = useMemo(() => memoize(select), [select])
  return useStore(dashboard, selectCached)
}

function memoize<Selected>(select: Selector<Selected>) {
  let lastState: DashboardState | undefined
  let selected: Selected
  return (state: DashboardState): Selected => {
    if (state.sections === lastState?.sections && state.now === lastState.now) return selected
    const isFirst = !lastState
    lastState = state
    const next = select((name) => readSection(state.sections, name), new Date(state.now))
    if (isFirst || !sameJsonContent(selected, next)) selected = next
    return selected
  }
}
