/*
 * Switches a tree entry between completed and pending. The same new status goes into the local
 * tree and into the request, through the update and save functions of `changeOptimistically`. The
 * toast follows only once that call has succeeded.
 */
import { getStatusRequestBuilder } from '../changes/nodeRequests.ts'
import { isCompletedEntryStatus } from '../kinds.ts'
import { changeNodeInTree, changeTreeOfEntries } from '../nodes.ts'
import type { PlanEntries } from '../entryRecords.ts'
import type { PlanNode } from '../treeRecords.ts'
import type { OpenedPlan } from '../useOpenedPlan.ts'

/**
 * Checks off an entry (a node of the plan's tree), or reopens it. The checkbox changes immediately.
 */
export async function toggleNodeStatus(
  { entries, sendChange }: OpenedPlan,
  { id, title, status: currentStatus }: PlanNode,
  toast: (text: string) => void,
) {
  // Any status that doesn't count as completed becomes 'completed'. Reopening gives 'pending',
  // whatever the status was before completion.
  const status = isCompletedEntryStatus(currentStatus) ? 'pending' : 'completed'
  const sendStatus = () =>
    sendChange({
      retryKey: ['set status', id, status],
      buildRequest: getStatusRequestBuilder(id, status),
      errorMessage: 'Failed to update this entry’s status.',
      conflictMessage:
        'This plan changed elsewhere. Quorvin refreshed it; please try the status change again.',
    })
  const applyStatus = (current: PlanEntries) =>
    changeTreeOfEntries(current, (nodes) => changeNodeInTree(nodes, id, { status }))
  await entries.changeOptimistically({ update: applyStatus, save: sendStatus, recordTitle: title })
  toast(status === 'completed' ? `Marked “${title}” complete.` : `Reopened “${title}”.`)
}
