import { hasEditableTree } from '../plans.ts'
import type { PlanItem } from '../entryRecords.ts'
import type { Plan } from '../records.ts'
import { getLegacyOrderRequestBuilder, legacyRequestBuilders } from './legacyRequests.ts'
import { getTreeOrderRequestBuilder } from './nodeRequests.ts'
import type { EntryRequestBuilders, RequestBuilder } from './requestBuilders.ts'
import { treeRequestBuilders } from './treeRequests.ts'

/**
 * Returns the functions that build the requests for changing an entry of a plan, or for adding a new
 * one if `item` is null.
 */
export const getEntryRequestBuilders = (plan: Plan, item: PlanItem | null): EntryRequestBuilders =>
  usesLegacyRequests(plan, item) ? legacyRequestBuilders : treeRequestBuilders

/**
 * Returns whether an entry is changed by the requests for legacy plans. These are also needed for
 * entries that are missing in the plan's tree.
 */
export const usesLegacyRequests = (plan: Plan, item: PlanItem | null): boolean =>
  !hasEditableTree(plan) || item?.node_uuid === ''

/**
 * Returns the builder of the request that saves the order of entries that are displayed as a flat
 * list. Even then, the service may store the plan as a tree.
 */
export const getItemOrderRequestBuilder = (
  plan: Plan,
  reorderedItems: readonly PlanItem[],
): RequestBuilder =>
  hasEditableTree(plan)
    ? getTreeOrderRequestBuilder(reorderedItems)
    : getLegacyOrderRequestBuilder(reorderedItems.map(({ id }) => id))
