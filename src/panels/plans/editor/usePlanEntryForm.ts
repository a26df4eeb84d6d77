import { useForm } from '../../../kit/data/index.ts'
import type { ShowToast } from '../../../kit/ui/index.ts'
import type { PlanItem } from '../entryRecords.ts'
import type { OpenedPlan } from '../useOpenedPlan.ts'
import { ENTRY_CHECKS, type OpenedEntry } from './entryDraft.ts'
import type { LatestEntryData } from './getLatestEntryData.ts'
import { useInitialEntryValues } from './useInitialEntryValues.ts'
import { useMoveEntryToWeekday } from './useMoveEntryToWeekday.ts'
import { useSavePlanEntry } from './useSavePlanEntry.ts'

interface EntryFormOptions {
  openedPlan: OpenedPlan
  entry: OpenedEntry
  latestData: LatestEntryData
  /** Called after a new entry was saved. */
  onAdded: (item: PlanItem) => void
  onSaved: () => void
  toast: ShowToast
}

/**
 * Returns the form for editing an entry, and `weekdayMove` for the "Move to weekday" menu, which saves
 * the weekday immediately, without the rest of the form.
 */
export function usePlanEntryForm(options: EntryFormOptions) {
  const { openedPlan, entry, latestData, onAdded, onSaved, toast } = options
  const { initialValues, updateDefaultTime } = useInitialEntryValues(openedPlan, entry, latestData)
  const weekdayMove = useMoveEntryToWeekday(openedPlan, toast)
  const saveEntry = useSavePlanEntry({ openedPlan, latestData, onAdded, toast })
  const form = useForm(
    initialValues,
    async (values, changed) => {
      const movedWeekday = await weekdayMove.finishMoveBeforeFormSave()
      return saveEntry(movedWeekday ? { ...values, weekday: movedWeekday } : values, changed)
    },
    { checks: ENTRY_CHECKS, onSaved },
  )

  // A new log entry contains the current time. Keep it up to date until the user changes or submits
  // the form. Don't change it after a failed save either, because the entry may have been added.
  // This sets a state during rendering, so that the form never displays the outdated time.
  const isUntouched = !form.dirty && !form.saving && !form.error
  if (isUntouched) updateDefaultTime()

  return { form, weekdayMove }
}
