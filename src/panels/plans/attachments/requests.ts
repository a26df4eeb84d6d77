import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { plansRequest } from '../plans.ts'
import type { PlanResource } from '../linkedRecords.ts'

/**
 * The part of a plan to which a file or web page is attached. It's an entry, identified by its node
 * ID or its item ID, or the whole plan if both are null.
 */
export interface PlanAttachTarget {
  plan_node_uuid: string | null
  plan_item_id: number | null
  /**
   * Name of the attachment's target in toasts and dialog titles: "the plan", or the title of the
   * entry in quotes.
   */
  label: string
}

export const WHOLE_PLAN: PlanAttachTarget = {
  plan_node_uuid: null,
  plan_item_id: null,
  label: 'the plan',
}

/** Accepts an entry in the plan's flat list, whose id is a number, or a node of its tree. */
export const getAttachTargetForPlanEntry = (
  entry: { id: number; node_uuid: string; title: string } | { id: string; title: string },
): PlanAttachTarget => {
  const nodeId = 'node_uuid' in entry ? entry.node_uuid : entry.id
  return {
    plan_node_uuid: nodeId || null,
    plan_item_id: nodeId ? null : Number(entry.id),
    label: `“${entry.title}”`,
  }
}

export interface LinkFields {
  link_role: string
  label: string | null
}

const idempotentRequest = createIdempotentClient(plansRequest, 'client_request_id')

export function attachFileOrLinkToPlan(
  planId: number,
  { plan_node_uuid, plan_item_id }: PlanAttachTarget,
  threadId: number | null,
  link: LinkFields & ({ file_id: number } | { external_url: string }),
): Promise<unknown> {
  const kind = 'file_id' in link ? 'file' : 'url'
  const json = {
    resource_type: kind,
    plan_node_uuid,
    plan_item_id,
    ...link,
    created_by_source: 'user',
    source_thread_id: threadId,
    thread_id: threadId,
  }
  return idempotentRequest.create(path`/api/plans/${planId}/resources`, {
    json,
    formatId: (uuid) => `plan-resource-${kind}-${planId}-${uuid}`,
    unreachable: `Failed to attach the ${kind === 'file' ? 'file' : 'link'}.`,
  })
}

export const updatePlanAttachment = (
  planId: number,
  { id, revision, position }: PlanResource,
  threadId: number | null,
  fields: LinkFields,
): Promise<unknown> =>
  idempotentRequest.update(path`/api/plans/${planId}/resources/${id}`, {
    method: 'PATCH',
    json: { expected_revision: revision, ...fields, position, thread_id: threadId },
    identity: fields,
    formatId: (uuid) => `plan-resource-update-${id}-${uuid}`,
    unreachable: 'Failed to update the attachment.',
  })

export const unlinkPlanResource = (
  planId: number,
  { id, revision }: PlanResource,
  threadId: number | null,
): Promise<unknown> =>
  idempotentRequest.update(path`/api/plans/${planId}/resources/${id}`, {
    method: 'DELETE',
    json: { expected_revision: revision, thread_id: threadId },
    identity: 'unlink',
    formatId: (uuid) => `plan-resource-unlink-${id}-${uuid}`,
    unreachable: 'Failed to unlink the resource.',
  })
