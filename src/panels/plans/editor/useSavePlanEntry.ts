import { reloadAndFindItem } from '../../../kit/data/index.ts'
import type { PlanComponent, PlanItem } from '../records.ts'
import { findPlanEntryType, type OpenPlan } from '../useOpenedPlan.ts'
import { getEntryRequestBuilders, isEntrySavedAsWhole } from '../writes/getEntryRequestBuilders.ts'
import { applyComponentEdits } from './componentEdits.ts'
import { getEntryComponents } from './entryComponents.ts'
import { getEntryDraft, toEntryInput, type EntryDraft } from './entryDraft.ts'
import { useAddedEntry } from './useAddedEntry.ts'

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
  const addedEntry = useAddedEntry(entries)

  /** Loads the latest version of an entry, and applies the user's changes to it. */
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
    const savedItem = item ?? (await addedEntry.findItem())
    // An earlier save has added the entry, but it can't be found. Saving now would add it again.
    if (!savedItem && addedEntry.hasAdded()) throw new Error(RELOAD_FAILED)

    // If the save overwrites the whole entry, start with its latest version. Otherwise, changes that
    // someone else has made in the meantime would be lost.
    const base =
      savedItem && isEntrySavedAsWhole(plan, savedItem)
        ? await mergeIntoLatestVersion(savedItem, changed)
        : { values, components: storedComponents }
    const input = toEntryInput(base.values, {
      item: savedItem,
      type: findPlanEntryType(openedPlan, base.values.type),
      components: applyComponentEdits(base.components, values.components),
    })

    const previousItemIds = new Set(entries.data?.items.map(({ id }) => id))
    const { newId } = await send({
      ...(savedItem
        ? { changeIdentity: ['entry', savedItem.id, values] }
        : { additionIdentity: ['entry', values] }),
      buildRequest: getEntryRequestBuilders(plan, savedItem).save(input),
      errorMessage: 'Failed to save item',
      conflictMessage:
        'The plan changed while you were editing. Your draft is still here. Try Save again.',
      reloadErrorMessage: RELOAD_FAILED,
    })
    if (savedItem) return values

    addedEntry.remember({ nodeId: newId, title: input.title, previousItemIds })
    const addedItem = await addedEntry.findItem()
    if (addedItem) onAdded(addedItem)
    // The new entry may be in a collapsed section, so confirm that it was added.
    toast(`Added “${input.title}” to the plan.`)
    return values
  }
}

const RELOAD_FAILED =
  'The plan changed, but could not be refreshed. Your draft is still here. Check your connection and try Save again.'
