import { useState } from 'react'
import { useClock } from '../../../kit/data/index.ts'
import type { PlanNode } from '../records.ts'
import { getNewEntryDraft, type OpenedEntry } from './entryDraft.ts'

const HOUR_MS = 3_600_000

/** Initial values of the form for a new entry. A log entry starts with the current time. */
export function useNewEntryDefaults(entry: OpenedEntry, tree: readonly PlanNode[]) {
  const currentTime = useClock(HOUR_MS, (now) => now)
  const createDefaults = () => {
    const now = new Date(currentTime)
    return { now, draft: getNewEntryDraft(entry, tree, now) }
  }
  const [defaults, setDefaults] = useState(createDefaults)
  return {
    ...defaults,
    /** Replaces an outdated time with the current one. Can be called while rendering. */
    updateTime() {
      if (currentTime !== defaults.now.getTime()) setDefaults(createDefaults())
    },
  }
}
