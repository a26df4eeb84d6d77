import type { Plan, PlanItem } from '../records.ts'
import { buildTreeReorderFromFlatList, treeRequestBuilders } from './canonical.ts'
import { buildLegacyReorder, flatListRequestBuilders } from './legacy.ts'
import type { EntryRequestBuilders, RequestBuilder } from './requestBuilders.ts'

/**
 * Returns whether saving an entry overwrites all of its fields, including changes that someone else
 * has made since it was loaded. That's the case for plans in the older format, which have no
 * version number.
 */
export const isEntrySavedAsWhole = (plan: Plan, item: PlanItem) =>
  getEntryRequestBuilders(plan, item) === flatListRequestBuilders

/**
 * Returns the functions that build the requests for changing an entry. They depend on the format of
 * the plan: a tree of nested entries, or the older flat list. Entries that are missing in the tree
 * are saved like those of a flat list.
 */
export const getEntryRequestBuilders = (
  { structure_mode }: Plan,
  item: PlanItem | null,
): EntryRequestBuilders =>
  structure_mode === 'canonical_v2' && (item === null || item.node_uuid)
    ? treeRequestBuilders
    : flatListRequestBuilders

/**
 * Builds the request that saves the order of entries that are displayed as a flat list. The plan
 * can still be stored as a tree.
 */
export const buildFlatListReorder = (
  { structure_mode }: Plan,
  reorderedItems: readonly PlanItem[],
): RequestBuilder =>
  structure_mode === 'canonical_v2'
    ? buildTreeReorderFromFlatList(reorderedItems)
    : buildLegacyReorder(reorderedItems.map(({ id }) => id))
