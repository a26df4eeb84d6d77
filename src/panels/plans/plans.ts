import { createClient } from '../../lib/http.ts'
import { path } from '../../lib/urls.ts'
import { recordsOf } from '../../lib/read.ts'
import { readEntries, readLinkedActions, readListedPlan, readPlan, readResources } from './read.ts'
import type { Plan, PlanEntries, PlanProductView, PlanResource, PlanResources } from './records.ts'

export const plansRequest = createClient({
  xhr: true,
  errors: ['message', 'error'],
  fallback: (status) => `HTTP ${status}`,
})

export async function loadPlans(status: string, signal?: AbortSignal) {
  const answer = await plansRequest('/api/plans', {
    query: { status_filter: status },
    signal,
    unreachable: 'Failed to load plans',
  })
  return {
    plans: recordsOf(answer['plans']).map(readListedPlan),
    /** False for whoever has no plan at all. */
    hasRecords: answer['has_records'] !== false,
  }
}

export const loadPlan = async (id: number, signal?: AbortSignal): Promise<Plan> =>
  readPlan(
    (await plansRequest(path`/api/plans/${id}`, { signal, unreachable: 'Failed to load plan' }))[
      'plan'
    ],
  )

export const loadPlanEntries = async (id: number, signal?: AbortSignal): Promise<PlanEntries> =>
  readEntries(
    await plansRequest(path`/api/plans/${id}/items`, {
      signal,
      unreachable: 'Failed to load plan items',
    }),
  )

export const loadPlanResources = async (id: number, signal?: AbortSignal): Promise<PlanResources> =>
  readResources(
    (
      await plansRequest(path`/api/plans/${id}/resources`, {
        signal,
        unreachable: 'Failed to load plan attachments.',
      })
    )['resources'],
  )

export const loadLinkedActions = async (id: number, signal?: AbortSignal) =>
  readLinkedActions((await plansRequest(path`/api/plans/${id}/actions`, { signal }))['actions'])

export interface PlanFolder {
  id: number
  folder_name: string
}

/** Those of the conversations. */
export async function loadPlanFolders(signal?: AbortSignal): Promise<PlanFolder[]> {
  const { folders } = await plansRequest<{ folders?: PlanFolder[] }>('/api/folders', { signal })
  return Array.isArray(folders) ? folders : []
}

/** What can be done with a plan, by how its content is kept. */
export function planRegime(plan: Plan, view: PlanProductView | null) {
  const mode = view?.structure_mode || plan.structure_mode
  const state = view?.state || plan.product_state
  const isOpen = mode === 'legacy' || mode === 'canonical_v2'
  return {
    mode,
    isTree: mode === 'canonical_v1' || mode === 'canonical_v2',
    isSourceOnly: mode === 'source_only' || state === 'source_only',
    isUnsupported: state === 'unsupported_schema',
    isEditable: isOpen && (view?.editable ?? plan.product_editable),
    message: view?.message || plan.product_message,
    sourceText: view?.source_text || plan.source_text,
  }
}

export type PlanRegime = ReturnType<typeof planRegime>

export const resourceDisplayName = ({ label, thread, file, external_url }: PlanResource): string =>
  label || thread?.title || file?.title || file?.name || external_url || 'Linked resource'

export const isAvailable = ({ resource_type, thread, file }: PlanResource): boolean =>
  resource_type === 'url' || Boolean(thread?.available || file?.available)
