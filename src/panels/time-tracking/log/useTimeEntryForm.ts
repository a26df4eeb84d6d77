import { useState } from 'react'
import { patchLatestRecord, useForm } from '../../../kit/data/index.ts'
import { addTimeEntry, changeTimeEntry, loadLatestTimeEntryDraft } from '../requests.ts'
import { getNewTimeEntryDraft, toTimeEntryDraft, type TimeEntry } from '../time.ts'

export interface TimeEntryFormOptions {
  /** Null for a new entry. */
  entry: TimeEntry | null
  /** Name of the only user. Empty if the account has several. */
  defaultWorker: string
  /** Called with the date of a saved entry, so that it can be displayed. */
  onEntrySaved: (day: string) => Promise<void>
  onClose: () => void
}

/** Holds the input for a new or an existing time entry, and saves it. */
export function useTimeEntryForm(options: TimeEntryFormOptions) {
  const { entry, defaultWorker, onEntrySaved, onClose } = options
  const [draftAtOpening] = useState(() =>
    entry ? toTimeEntryDraft(entry) : getNewTimeEntryDraft(),
  )
  // The name of the only user can load after the form has opened, so it isn't part of the state.
  const initialValues = entry ? draftAtOpening : { ...draftAtOpening, worker: defaultWorker }
  return useForm(
    initialValues,
    async (values, changed, lastSavedValues) => {
      if (entry) {
        await patchLatestRecord(
          () => loadLatestTimeEntryDraft({ id: entry.id, draft: lastSavedValues }),
          changed,
          (draft) => changeTimeEntry(entry.id, draft),
        )
      } else await addTimeEntry(values)
      await onEntrySaved(values.date)
      return entry ? values : initialValues
    },
    { createsRecord: !entry, onSaved: onClose, today: !entry && 'date' },
  )
}
