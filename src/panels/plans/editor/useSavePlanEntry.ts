import { useRef } from 'react'
import { reloadAndFindItem } from '../../../kit/data/index.ts'
import type { PlanItem } from '../records.ts'
import { findPlanEntryType, type OpenedPlan } from '../useOpenedPlan.ts'
import { getEntryRequestBuilders, usesLegacyRequests } from '../changes/getEntryRequestBuilders.ts'
import { getEntryComponents } from './entryComponents.ts'
import { getEntryDraft, toEntryInput, type EntryDraft } from './entryDraft.ts'
import type { LatestEntryData } from './getLatestEntryData.ts'

interface SaveOptions {
  openedPlan: OpenedPlan
  latestData: LatestEntryData
  /** Called after a new entry was saved. */
  onAdded: (item: PlanItem) => void
  toast: (text: string) => void
}

/**
 * Returns the function that saves the form of an entry. It gets all `values` of the form, and those
 * that the user has `changed`. The first save of a new entry adds it to the plan. Later saves update
 * it.
 *
 * The function isn't stable, because a save has to use the entry as it was displayed on the click.
 */
export function useSavePlanEntry({ openedPlan, latestData, onAdded, toast }: SaveOptions) {
  const { plan, entries, sendChange } = openedPlan
  /** The entry that an earlier save of this form has added to the plan. */
  const addedEntry = useRef<AddedEntry | null>(null)

  return async (values: EntryDraft, changed: Partial<EntryDraft>): Promise<EntryDraft> => {
    const savedItem = latestData.item ?? (await findAddedItem(entries, addedEntry.current))
    // An earlier save has added the entry, but it can't be found. Saving now would add it again.
    if (!savedItem && addedEntry.current) throw new Error(RELOAD_FAILED)

    const content =
      savedItem && usesLegacyRequests(plan, savedItem)
        ? await mergeIntoLatestVersion(entries, savedItem, values, changed)
        : { values, storedComponents: latestData.storedComponents }
    const input = toEntryInput(content.values, {
      item: savedItem,
      type: findPlanEntryType(openedPlan, content.values.type),
      storedComponents: content.storedComponents,
    })
    const write = {
      buildRequest: getEntryRequestBuilders(plan, savedItem).save(input),
      errorMessage: 'Failed to save item',
      conflictMessage:
        'The plan changed while you were editing. Your draft is still here. Try Save again.',
      reloadErrorMessage: RELOAD_FAILED,
    }

    // If the user retries after a lost response, the service recognizes the request by its identity.
    if (savedItem) {
      await sendChange({ ...write, retryKey: ['save entry', savedItem.id, values] })
      return values
    }
    const previousItemIds = new Set(entries.data?.items.map(({ id }) => id))
    const { newId } = await sendChange({
      ...write,
      retryKey: ['save entry', values],
      isAddition: true,
    })
    addedEntry.current = { nodeId: newId, title: input.title, previousItemIds }
    const addedItem = await findAddedItem(entries, addedEntry.current)
    if (addedItem) onAdded(addedItem)
    // The new entry may be in a collapsed section, so confirm that it was added.
    toast(`Added “${input.title}” to the plan.`)
    return values
  }
}

const RELOAD_FAILED =
  'The plan changed, but could not be refreshed. Your draft is still here. Check your connection and try Save again.'

/**
 * Loads the latest version of an entry, and applies the user's changes to it. This is for saves that
 * overwrite the whole entry. They would otherwise undo what someone else has changed in the
 * meantime.
 */
async function mergeIntoLatestVersion(
  entries: OpenedPlan['entries'],
  savedItem: PlanItem,
  { componentEdits }: EntryDraft,
  changed: Partial<EntryDraft>,
) {
  const latestItem = await reloadAndFindItem(entries, ({ items }) =>
    items.find(({ id }) => id === savedItem.id),
  )
  return {
    values: { ...getEntryDraft(latestItem, null), ...changed, componentEdits },
    storedComponents: getEntryComponents(latestItem, null),
  }
}

interface AddedEntry {
  /** Id of the entry in the plan's tree. */
  nodeId: string
  title: string
  /** Ids of the items that were in the plan before. */
  previousItemIds: ReadonlySet<number>
}

/**
 * Returns the item of an entry that was added. The response to the request doesn't contain it, so
 * look for it in the plan's entries, and reload them if necessary.
 */
async function findAddedItem(
  entries: OpenedPlan['entries'],
  added: AddedEntry | null,
): Promise<PlanItem | null> {
  if (!added) return null
  const findLoadedItem = async () =>
    (await entries.waitForData()).items.find((item) => isAddedItem(item, added))
  const loadedItem = await findLoadedItem()
  if (loadedItem) return loadedItem
  await entries.reload()
  return (await findLoadedItem()) ?? null
}

/** Items of legacy plans have no `node_uuid`, so the new one is recognized by its title. */
const isAddedItem = ({ id, node_uuid, title }: PlanItem, added: AddedEntry): boolean =>
  node_uuid ? node_uuid === added.nodeId : !added.previousItemIds.has(id) && title === added.title
