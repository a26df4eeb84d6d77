import { useMemo } from 'react'
import { useStore } from '../../kit/data/index.ts'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'
import { useDashboard, useHome } from '../useHome.ts'
import type { DashboardState } from './createDashboard.ts'
import { readSection, type SectionName, type Sections } from './records.ts'

/** One section of the dashboard; the component draws again only when it has changed. */
export const useSection = <Name extends SectionName>(name: Name): Sections[Name] =>
  // The same object as long as nothing in it changes.
  useDashboard(({ sections }) => [readSection(sections, name)] as const)[0]

/** Reads any section, without gaps. */
export type Read = <Name extends SectionName>(name: Name) => Sections[Name]

/** What a module says of its sections at a given time. */
export type Tell<Words> = (read: Read, now: Date) => Words

/** The words of a module; the component draws again only when they have changed. */
export function useWords<Words>(tell: Tell<Words>): Words {
  const { dashboard } = useHome()
  const look = useMemo(() => remember(tell), [tell])
  return useStore(dashboard, look)
}

function remember<Words>(tell: Tell<Words>) {
  let seen: DashboardState | undefined
  let words: Words
  return (state: DashboardState): Words => {
    if (state.sections === seen?.sections && state.now === seen.now) return words
    const isFirst = !seen
    seen = state
    const next = tell((name) => readSection(state.sections, name), new Date(state.now))
    if (isFirst || !sameJsonContent(words, next)) words = next
    return words
  }
}
