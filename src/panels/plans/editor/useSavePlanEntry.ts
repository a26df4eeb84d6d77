import { reloadAndFindItem } from '../../../kit/data/index.ts'
import type { PlanChange } from '../changes/planChangeQueue.ts'
import type { PlanComponent } from '../componentRecords.ts'
import type { PlanItem } from '../entryRecords.ts'
import { findPlanEntryType, type OpenedPlan } from '../useOpenedPlan.ts'
import { getEntryRequestBuilders, usesLegacyRequests } from '../changes/getEntryRequestBuilders.ts'
import { getEntryComponents } from './entryComponents.ts'
import { getEntryDraft, toEntryInput, type EntryDraft } from './entryDraft.ts'
import type { LatestEntryData } from './getLatestEntryData.ts'
import { RELOAD_FAILED, useAddedEntry } from './useAddedEntry.ts'

interface SaveOptions {
  openedPlan: OpenedPlan
  latestData: LatestEntryData
  /** Called after a new entry was saved. */
  onAdded: (item: PlanItem) => void
  toast: (text: string) => void
}

/**
 * Returns the function that saves the form of an entry. It gets all `values` of the form, and those
 * that the user has `changed`.
 *
 * The function isn't stable, because a save has to use the entry as it was displayed on the click.
 */
export function useSavePlanEntry({ openedPlan, latestData, onAdded, toast }: SaveOptions) {
  const { plan, entries, sendChange } = openedPlan
  const addedEntry = useAddedEntry(entries)

  async function saveEntry(values: EntryDraft, changed: Partial<EntryDraft>): Promise<EntryDraft> {
    // After the form has added an entry, the next save updates it, even if it hasn't loaded yet.
    const item = latestData.item ?? (await addedEntry.findItemIfAdded())
    if (item) await updateEntry(item, values, changed)
    else await addEntry(values)
    return values
  }

  async function updateEntry(item: PlanItem, values: EntryDraft, changed: Partial<EntryDraft>) {
    // Legacy requests overwrite the whole entry. Without a merge, they would undo what someone else
    // has changed in the meantime.
    const content = usesLegacyRequests(plan, item)
      ? await mergeIntoLatestVersion(entries, item, values, changed)
      : { values, storedComponents: latestData.storedComponents }
    await sendEntry(['save entry', item.id, values], item, content)
  }

  async function addEntry(values: EntryDraft) {
    const previousItemIds = new Set(entries.data?.items.map(({ id }) => id))
    const { storedComponents } = latestData
    const { newId } = await sendEntry(['save entry', values], null, { values, storedComponents })
    const title = values.title.trim()
    const addedItem = await addedEntry.rememberAndFindItem({
      nodeId: newId,
      title,
      previousItemIds,
    })
    if (addedItem) onAdded(addedItem)
    // The new entry may be in a collapsed section, so confirm that it was added.
    toast(`Added “${title}” to the plan.`)
  }

  function sendEntry(
    retryKey: PlanChange['retryKey'],
    item: PlanItem | null,
    { values, storedComponents }: EntryContent,
  ) {
    const entryType = findPlanEntryType(openedPlan, values.type)
    const input = toEntryInput(values, { item, entryType, storedComponents })
    return sendChange({
      retryKey,
      isAddition: item === null,
      buildRequest: getEntryRequestBuilders(plan, item).save(input),
      errorMessage: 'Failed to save item',
      conflictMessage:
        'The plan changed while you were editing. Your draft is still here. Try Save again.',
      reloadErrorMessage: RELOAD_FAILED,
    })
  }

  return saveEntry
}

interface EntryContent {
  values: EntryDraft
  storedComponents: readonly PlanComponent[]
}

/** Loads the latest version of an entry, and applies the user's changes to it. */
async function mergeIntoLatestVersion(
  entries: OpenedPlan['entries'],
  editedItem: PlanItem,
  { componentEdits }: EntryDraft,
  changed: Partial<EntryDraft>,
): Promise<EntryContent> {
  const latestItem = await reloadAndFindItem(entries, ({ items }) =>
    items.find(({ id }) => id === editedItem.id),
  )
  return {
    values: { ...getEntryDraft(latestItem, null), ...changed, componentEdits },
    storedComponents: getEntryComponents(latestItem, null),
  }
}
