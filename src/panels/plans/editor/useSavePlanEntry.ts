import { useRef } from 'react'
import { reloadAndFindItem } from '../../../kit/data/index.ts'
import type { PlanComponent, PlanItem } from '../records.ts'
import { findPlanEntryType, type OpenPlan } from '../useOpenedPlan.ts'
import { getEntryRequestBuilders, isEntrySavedAsWhole } from '../writes/getEntryRequestBuilders.ts'
import { applyComponentEdits, getEntryComponents } from './entryComponents.ts'
import { getEntryDraft, toEntryInput, type EntryDraft } from './entryDraft.ts'

interface SaveOptions {
  openedPlan: OpenPlan
  /** The edited entry, or null for a new one. */
  item: PlanItem | null
  /** The components of the entry, without unsaved changes. */
  storedComponents: readonly PlanComponent[]
  /** Default time for log entries that have none. */
  now: Date
  onAdded: (item: PlanItem) => void
  toast: (text: string) => void
}

/**
 * Returns the function that saves the form of an entry. The first save of a new entry adds it to
 * the plan. Later saves update it.
 *
 * The function isn't stable, because a save has to use the entry as it was displayed on the click.
 */
export function useSavePlanEntry(options: SaveOptions) {
  const { openedPlan, item, storedComponents, now, onAdded, toast } = options
  const { plan, entries, send } = openedPlan
  /** The entry that this form has added. Null until it has added one. */
  const addedEntry = useRef<AddedEntry | null>(null)

  /** Returns the item of the added entry. Reloads the entries if they don't contain it yet. */
  async function findAddedItem(): Promise<PlanItem | null> {
    const { current: added } = addedEntry
    if (!added) return null
    const findLoadedItem = async () =>
      (await entries.current()).items.find((loadedItem) => isAddedItem(loadedItem, added))
    const loadedItem = await findLoadedItem()
    if (loadedItem) return loadedItem
    await entries.reload()
    return (await findLoadedItem()) ?? null
  }

  /** Applies the user's changes to the latest version, so that saving keeps changes by others. */
  async function mergeIntoLatestVersion(savedItem: PlanItem, changed: Partial<EntryDraft>) {
    const latestItem = await reloadAndFindItem(entries, ({ items }) =>
      items.find(({ id }) => id === savedItem.id),
    )
    return {
      values: { ...getEntryDraft(latestItem, null, now), ...changed },
      components: getEntryComponents(latestItem, null),
    }
  }

  return async (values: EntryDraft, changed: Partial<EntryDraft>): Promise<EntryDraft> => {
    const savedItem = item ?? (await findAddedItem())
    if (!savedItem && addedEntry.current) throw new Error(RELOAD_FAILED)

    const latest =
      savedItem && isEntrySavedAsWhole(plan, savedItem)
        ? await mergeIntoLatestVersion(savedItem, changed)
        : { values, components: storedComponents }
    const input = toEntryInput(latest.values, {
      item: savedItem,
      type: findPlanEntryType(openedPlan, latest.values.type),
      components: applyComponentEdits(latest.components, values.components),
    })
    const buildSaveRequest = getEntryRequestBuilders(plan, savedItem).save(input)

    const previousItemIds = new Set(entries.data?.items.map(({ id }) => id))
    let newNodeId = ''
    await send({
      ...(savedItem
        ? { changeIdentity: ['entry', savedItem.id, values] }
        : { additionIdentity: ['entry', values] }),
      buildRequest(latestEntries, newId) {
        // `send` creates the id of a new entry. Remember it to find the entry after the save.
        newNodeId = newId
        return buildSaveRequest(latestEntries, newId)
      },
      errorMessage: 'Failed to save item',
      conflictMessage:
        'The plan changed while you were editing. Your draft is still here. Try Save again.',
      reloadErrorMessage: RELOAD_FAILED,
    })
    if (savedItem) return values

    addedEntry.current = { nodeId: newNodeId, title: input.title, previousItemIds }
    const addedItem = await findAddedItem()
    if (addedItem) onAdded(addedItem)
    // The new entry may be in a collapsed section, so confirm that it was added.
    toast(`Added “${input.title}” to the plan.`)
    return values
  }
}

interface AddedEntry {
  nodeId: string
  title: string
  /** Ids of the items that were in the plan before. */
  previousItemIds: ReadonlySet<number>
}

/** Items of older plans have no `node_uuid`, so the new one is recognized by its title. */
const isAddedItem = ({ id, node_uuid, title }: PlanItem, added: AddedEntry): boolean =>
  node_uuid ? node_uuid === added.nodeId : !added.previousItemIds.has(id) && title === added.title

const RELOAD_FAILED =
  'The plan changed, but could not be refreshed. Your draft is still here. Check your connection and try Save again.'
