import { createHttpClient } from '../../lib/http.ts'
import { flag, id, list, optional, object, text, type Read } from '../../lib/read.ts'
import { path } from '../../lib/urls.ts'
import { readPlanEntries } from './entryRecords.ts'
import type { PlanProductView } from './treeRecords.ts'
import { readLinkedActions, readPlanResources, type PlanResource } from './linkedRecords.ts'
import { readListedPlan, readPlan, type Plan } from './records.ts'

export const plansRequest = createHttpClient({
  sendsXhrHeader: true,
  errorMessageSources: ['message', 'error'],
  fallbackMessage: (status) => `HTTP ${status}`,
})

const readPlans = object({ plans: list(readListedPlan), has_records: optional(flag) })

export async function loadPlans(status: string, signal?: AbortSignal) {
  const { plans, has_records } = await plansRequest('/api/plans', {
    query: { status_filter: status },
    signal,
    read: readPlans,
    unreachable: 'Failed to load plans',
  })
  /** `hasRecords` is false if the user has no plans at all, not even with another status. */
  return { plans, hasRecords: has_records !== false }
}

export async function loadPlan(planId: number, signal?: AbortSignal) {
  const { plan } = await plansRequest(path`/api/plans/${planId}`, {
    signal,
    read: object({ plan: readPlan }),
    unreachable: 'Failed to load plan',
  })
  return plan
}

export const loadPlanEntries = (planId: number, signal?: AbortSignal) =>
  plansRequest(path`/api/plans/${planId}/items`, {
    signal,
    read: readPlanEntries,
    unreachable: 'Failed to load plan items',
  })

export async function loadPlanResources(planId: number, signal?: AbortSignal) {
  const { resources } = await plansRequest(path`/api/plans/${planId}/resources`, {
    signal,
    read: object({ resources: readPlanResources }),
    unreachable: 'Failed to load plan attachments.',
  })
  return resources
}

export async function loadItemsLinkedToPlan(planId: number, signal?: AbortSignal) {
  const { actions } = await plansRequest(path`/api/plans/${planId}/actions`, {
    signal,
    read: object({ actions: readLinkedActions }),
  })
  return actions
}

const readFolder = object({ id, folder_name: text })
export type PlanFolder = Read<typeof readFolder>

/** Loads the folders to which a plan can belong. Plans and conversations share the same folders. */
export async function loadPlanFolders(signal?: AbortSignal) {
  const { folders } = await plansRequest('/api/folders', {
    signal,
    read: object({ folders: list(readFolder) }),
  })
  return folders
}

/**
 * Returns whether a plan is stored in the current format, as a tree of nested entries. Legacy plans
 * are a flat list, and trees in an older format can't be edited.
 */
export const hasEditableTree = ({ structure_mode }: { structure_mode: string }): boolean =>
  structure_mode === 'canonical_v2'

/** Returns what the user can do with a plan, which depends on its format. */
export function getPlanFormatAndCapabilities(plan: Plan, view: PlanProductView | null) {
  const mode = view?.structure_mode || plan.structure_mode
  const state = view?.state || plan.product_state
  const isEditableFormat = mode === 'legacy' || mode === 'canonical_v2'
  return {
    mode,
    /** Whether entries can be nested. Legacy plans only have a flat list of entries. */
    isTree: mode === 'canonical_v1' || mode === 'canonical_v2',
    /** Whether the plan only consists of a text, which hasn't been converted into entries yet. */
    isSourceOnly: mode === 'source_only' || state === 'source_only',
    isEditableFormat,
    /** Whether the app can't display the plan, because its format is unknown. */
    isUnsupported: state === 'unsupported_schema',
    /** Whether the user can change this plan now. */
    isEditable: isEditableFormat && (view?.editable ?? plan.product_editable),
    message: view?.message || plan.product_message,
    sourceText: view?.source_text || plan.source_text,
  }
}

export type PlanCapabilities = ReturnType<typeof getPlanFormatAndCapabilities>

export const resourceDisplayName = ({ label, thread, file, external_url }: PlanResource): string =>
  label || thread?.title || file?.title || file?.name || external_url || 'Linked resource'

export const isPlanResourceAvailable = ({ resource_type, thread, file }: PlanResource): boolean =>
  resource_type === 'url' || Boolean(thread?.available || file?.available)
