import { useState } from 'react'
import { useClock } from '../../../kit/data/index.ts'
import { getPlanTree, type OpenedPlan } from '../useOpenedPlan.ts'
import { NO_EDITS } from './componentEdits.ts'
import { createBlankPlanComponent } from './entryComponents.ts'
import { getEntryDraft, getNewEntryDraft, type EntryDraft, type OpenedEntry } from './entryDraft.ts'
import type { LatestEntryData } from './getLatestEntryData.ts'

const HOUR_MS = 3_600_000

/**
 * Returns the initial values of the editor's form: those of the saved entry, or the defaults for a
 * new one. Log entries that have no time yet start with the current one.
 */
export function useInitialEntryValues(
  openedPlan: OpenedPlan,
  entry: OpenedEntry,
  { item, node }: LatestEntryData,
) {
  // Only changes once an hour, and when the user returns to the page.
  const currentTime = useClock(HOUR_MS, (now) => now)
  const createDefaults = () => {
    const time = new Date(currentTime)
    return { time, newEntry: getNewEntryDraft(entry, getPlanTree(openedPlan), time) }
  }
  const [defaults, setDefaults] = useState(createDefaults)
  const [componentEdits] = useState(() =>
    entry.addsComponent ? { ...NO_EDITS, added: [createBlankPlanComponent()] } : NO_EDITS,
  )
  const draft = item ? getEntryDraft(item, node, defaults.time) : defaults.newEntry
  const initialValues: EntryDraft = { ...draft, componentEdits }
  return {
    initialValues,
    /**
     * Replaces an outdated default time with the current one. The form calls this on each render, as
     * long as the user hasn't changed it.
     */
    updateDefaultTime() {
      if (currentTime !== defaults.time.getTime()) setDefaults(createDefaults())
    },
  }
}
