import { useRef } from 'react'
import { reloadAndFindItem } from '../../../kit/data/index.ts'
import type { PlanComponent, PlanItem } from '../records.ts'
import { findPlanEntryType, type OpenPlan } from '../useOpenedPlan.ts'
import { getEntryRequestBuilders, isEntrySavedAsWhole } from '../writes/getEntryRequestBuilders.ts'
import {
  applyComponentEdits,
  getEntryComponents,
  getEntryDraft,
  toEntryInput,
  type EntryDraft,
} from './draft.ts'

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
  /** Returns whether an entry is the one that this form has added. Null until it has added one. */
  const isAddedItem = useRef<((item: PlanItem) => boolean) | null>(null)

  /** Returns the entry that this form has added. Reloads the entries if they don't contain it yet. */
  async function findAddedItem(): Promise<PlanItem | null> {
    const { current: isAdded } = isAddedItem
    if (!isAdded) return null
    const findLoadedItem = async () => (await entries.current()).items.find(isAdded)
    const loadedItem = await findLoadedItem()
    if (loadedItem) return loadedItem
    await entries.reload()
    return (await findLoadedItem()) ?? null
  }

  return async (values: EntryDraft, changed: Partial<EntryDraft>): Promise<EntryDraft> => {
    const savedItem = item ?? (await findAddedItem())
    if (!savedItem && isAddedItem.current) throw new Error(RELOAD_FAILED)

    let latestValues = values
    let latestComponents = storedComponents
    if (savedItem && isEntrySavedAsWhole(plan, savedItem)) {
      // Apply the changes to the latest version, so that saving doesn't undo changes by others.
      const latestItem = await reloadAndFindItem(entries, ({ items }) =>
        items.find(({ id }) => id === savedItem.id),
      )
      latestValues = { ...getEntryDraft(latestItem, null, now), ...changed }
      latestComponents = getEntryComponents(latestItem, null)
    }
    const input = toEntryInput(latestValues, {
      item: savedItem,
      type: findPlanEntryType(openedPlan, latestValues.type),
      components: applyComponentEdits(latestComponents, values.components),
    })
    const buildSaveRequest = getEntryRequestBuilders(plan, savedItem).save(input)

    const previousIds = new Set(entries.data?.items.map(({ id }) => id))
    let newNodeId = ''
    await send({
      ...(savedItem
        ? { changeIdentity: ['entry', savedItem.id, values] }
        : { additionIdentity: ['entry', values] }),
      buildRequest(latestEntries, newId) {
        newNodeId = newId
        return buildSaveRequest(latestEntries, newId)
      },
      errorMessage: 'Failed to save item',
      conflictMessage:
        'The plan changed while you were editing. Your draft is still here. Try Save again.',
      reloadErrorMessage: RELOAD_FAILED,
    })
    if (savedItem) return values

    // Entries of older plans have no `node_uuid`, so recognize the new one by its title.
    isAddedItem.current = ({ id, node_uuid, title }) =>
      node_uuid ? node_uuid === newNodeId : !previousIds.has(id) && title === input.title
    const addedItem = await findAddedItem()
    if (addedItem) onAdded(addedItem)
    // The new entry may be in a collapsed section, so confirm that it was added.
    toast(`Added “${input.title}” to the plan.`)
    return values
  }
}

const RELOAD_FAILED =
  'The plan changed, but could not be refreshed. Your draft is still here. Check your connection and try Save again.'
