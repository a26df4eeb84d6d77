import { useState } from 'react'
import { useForm } from '../../../kit/data/index.ts'
import type { ShowToast } from '../../../kit/ui/index.ts'
import { findPlanNode } from '../nodes.ts'
import type { PlanItem } from '../records.ts'
import { getPlanTree, type OpenPlan } from '../useOpenedPlan.ts'
import { NO_EDITS } from './componentEdits.ts'
import { createBlankPlanComponent, getEntryComponents } from './entryComponents.ts'
import { ENTRY_CHECKS, getEntryDraft, type EntryDraft, type OpenedEntry } from './entryDraft.ts'
import { useMoveEntryToWeekday } from './useMoveEntryToWeekday.ts'
import { useNewEntryDefaults } from './useNewEntryDefaults.ts'
import { useSavePlanEntry } from './useSavePlanEntry.ts'

interface EntryFormOptions {
  openedPlan: OpenPlan
  entry: OpenedEntry
  entryData: EntryData
  /** Returns whether the editor still displays this entry. */
  isStillOpen: () => boolean
  /** Called after a new entry was saved, unless the user has opened another one in the meantime. */
  onAdded: (item: PlanItem) => void
  onSaved: () => void
  toast: ShowToast
}

/**
 * Returns the form for editing an entry, and `weekdayMove`, which moves the entry to another weekday
 * without saving the form.
 */
export function usePlanEntryForm(options: EntryFormOptions) {
  const { openedPlan, entry, entryData, isStillOpen, onAdded, onSaved, toast } = options
  const { item, node, storedComponents } = entryData
  const newEntryDefaults = useNewEntryDefaults(entry, getPlanTree(openedPlan))
  const savedValues = item
    ? getEntryDraft(item, node, newEntryDefaults.now)
    : newEntryDefaults.draft
  const [initialComponentEdits] = useState(() => getInitialComponentEdits(entry))

  const weekdayMove = useMoveEntryToWeekday(openedPlan)
  const saveEntry = useSavePlanEntry({
    openedPlan,
    item,
    storedComponents,
    now: newEntryDefaults.now,
    onAdded(addedItem) {
      if (isStillOpen()) onAdded(addedItem)
    },
    toast,
  })
  const form = useForm<EntryDraft>(
    { ...savedValues, components: initialComponentEdits },
    async (values, changed) => {
      const movedWeekday = await weekdayMove.waitForMovedWeekday()
      return saveEntry(movedWeekday ? { ...values, weekday: movedWeekday } : values, changed)
    },
    { checks: ENTRY_CHECKS, onSaved },
  )

  // Keep the time of a new log entry up to date until the user changes the form. After a failed
  // save, keep the old time, because the entry may have been added with it. `updateTime` sets state
  // while rendering, so the form never displays the outdated time.
  const isUntouched = !form.dirty && !form.saving && !form.error
  if (isUntouched) newEntryDefaults.updateTime()

  return { form, weekdayMove }
}

const getInitialComponentEdits = ({ addsComponent }: OpenedEntry) =>
  addsComponent ? { ...NO_EDITS, added: [createBlankPlanComponent()] } : NO_EDITS

type EntryData = ReturnType<typeof getLatestEntryData>

/**
 * Returns the latest data of the opened entry: its `item` in the plan's list of entries, and its
 * `node` in the plan's tree. A new entry has neither, and entries of older plans have no node.
 */
export function getLatestEntryData(openedPlan: OpenPlan, entry: OpenedEntry) {
  const { entries, resources } = openedPlan
  // The opened item may be outdated, because supplies and files can be added while the editor is
  // open.
  const item = entries.data?.items.find(({ id }) => id === entry.item?.id) ?? entry.item
  if (!item) return { item: null, node: null, storedComponents: [], attachments: undefined }
  const node = item.node_uuid ? findPlanNode(getPlanTree(openedPlan), item.node_uuid) : null
  return {
    item,
    node,
    storedComponents: getEntryComponents(item, node),
    attachments: resources.data?.node_resources[item.node_uuid || `item:${item.id}`],
  }
}
