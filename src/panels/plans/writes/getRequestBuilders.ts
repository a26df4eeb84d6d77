import type { Plan, PlanItem } from '../records.ts'
import { treeRequestBuilders } from './canonical.ts'
import type { EntryRequestBuilders } from './requestBuilders.ts'
import { flatListRequestBuilders } from './legacy.ts'

/**
 * Returns whether saving an entry overwrites all of its fields. This applies to flat lists, which
 * also have no version that would reveal changes by others.
 */
export const isSavedAsWhole = (plan: Plan, item: PlanItem) =>
  getRequestBuilders(plan, item) === flatListRequestBuilders

/**
 * Returns the functions that build requests for an entry. In a plan with a tree, entries without a
 * node are saved like those of a flat list.
 */
export const getRequestBuilders = (
  { structure_mode }: Plan,
  item: PlanItem | null,
): EntryRequestBuilders =>
  structure_mode === 'canonical_v2' && (item === null || item.node_uuid)
    ? treeRequestBuilders
    : flatListRequestBuilders
