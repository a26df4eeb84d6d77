import { useState } from 'react'
import { useClock, useForm, useUnsavedWorkTracker } from '../../../kit/data/index.ts'
import type { ShowToast } from '../../../kit/ui/index.ts'
import type { PlanItem } from '../entryRecords.ts'
import { getPlanTree, type OpenedPlan } from '../useOpenedPlan.ts'
import { NO_EDITS } from './componentEdits.ts'
import { createBlankPlanComponent } from './entryComponents.ts'
import {
  ENTRY_CHECKS,
  getEntryDraft,
  getNewEntryDraft,
  type EntryDraft,
  type OpenedEntry,
} from './entryDraft.ts'
import type { LatestEntryData } from './getLatestEntryData.ts'
import { useMoveEntryToWeekday } from './useMoveEntryToWeekday.ts'
import { useSavePlanEntry } from './useSavePlanEntry.ts'

interface EntryFormOptions {
  openedPlan: OpenedPlan
  entry: OpenedEntry
  latestData: LatestEntryData
  /** Whether the user is dictating the notes. This counts as unsaved input. */
  isDictating: boolean
  /** Called after a new entry was saved, unless the user has left the editor in the meantime. */
  onAdded: (item: PlanItem) => void
  onSaved: () => void
  toast: ShowToast
}

const HOUR_MS = 3_600_000

/**
 * Returns the form for editing an entry, and `weekdayMove` for the "Move to weekday" menu, which saves
 * the weekday immediately, without the rest of the form.
 */
export function usePlanEntryForm(options: EntryFormOptions) {
  const { openedPlan, entry, latestData, isDictating, onAdded, onSaved, toast } = options
  const { item, node } = latestData
  const { isFormOpen } = useUnsavedWorkTracker(isDictating)

  // Log entries that have no time yet start with the current one.
  const currentTime = useClock(HOUR_MS, (now) => now)
  const createDefaults = () => {
    const time = new Date(currentTime)
    return { time, newEntryValues: getNewEntryDraft(entry, getPlanTree(openedPlan), time) }
  }
  const [defaults, setDefaults] = useState(createDefaults)
  const [componentEdits] = useState(() =>
    entry.addsComponent ? { ...NO_EDITS, added: [createBlankPlanComponent()] } : NO_EDITS,
  )
  const savedOrDefaultValues = item
    ? getEntryDraft(item, node, defaults.time)
    : defaults.newEntryValues
  const initialValues: EntryDraft = { ...savedOrDefaultValues, componentEdits }

  const weekdayMove = useMoveEntryToWeekday(openedPlan, toast)
  const saveEntry = useSavePlanEntry({
    openedPlan,
    latestData,
    onAdded(addedItem) {
      if (isFormOpen()) onAdded(addedItem)
    },
    toast,
  })
  const form = useForm(
    initialValues,
    async (values, changed) => {
      const movedWeekday = await weekdayMove.waitForPendingMove()
      return saveEntry(movedWeekday ? { ...values, weekday: movedWeekday } : values, changed)
    },
    { checks: ENTRY_CHECKS, onSaved },
  )

  // `currentTime` changes once an hour, and when the user returns to the page. Update the time in the
  // form until the user changes or submits it. Don't do this after a failed save either, because the
  // entry may have been added.
  const isUntouched = !form.dirty && !form.saving && !form.error
  const isDefaultTimeOutdated = currentTime !== defaults.time.getTime()
  // This sets the state during rendering, so that the form never displays the outdated time.
  if (isUntouched && isDefaultTimeOutdated) setDefaults(createDefaults())

  return { form, weekdayMove }
}
