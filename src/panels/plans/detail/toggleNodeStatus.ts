import { isCompletedEntryStatus } from '../kinds.ts'
import { changeNodeInTree, updateTree } from '../nodes.ts'
import type { PlanEntries, PlanNode } from '../records.ts'
import type { OpenPlan } from '../useOpenedPlan.ts'
import { getEntryStatusRequestBuilder } from '../writes/canonical.ts'

/** Checks off an entry, or reopens it. The checkbox changes immediately. */
export async function toggleNodeStatus(
  { entries, send }: OpenPlan,
  { id, title, status: currentStatus }: PlanNode,
  toast: (text: string) => void,
) {
  const status = isCompletedEntryStatus(currentStatus) ? 'pending' : 'completed'
  const sendStatus = () =>
    send({
      changeIdentity: ['status', id, status],
      buildRequest: getEntryStatusRequestBuilder(id, status),
      errorMessage: 'Failed to update this entry’s status.',
      conflictMessage:
        'This plan changed elsewhere. Quorvin refreshed it; please try the status change again.',
    })
  const applyStatus = (current: PlanEntries) =>
    updateTree(current, (nodes) => changeNodeInTree(nodes, id, { status }))
  await entries.changeOptimistically(sendStatus, applyStatus, title)
  toast(status === 'completed' ? `Marked “${title}” complete.` : `Reopened “${title}”.`)
}
