import { use } from 'react'
import type { Action } from '../../../kit/data/index.ts'
import { AttachmentsContext } from '../attachments/PlanAttachmentsProvider.tsx'
import type { CardActions } from '../cards/context.ts'
import { getEntryType, isCompletedEntryStatus } from '../kinds.ts'
import { changeNodeInTree, nearestLogAncestorId, updateTree } from '../nodes.ts'
import type { PlanEntries, PlanItem, PlanNode } from '../records.ts'
import { getPlanTree, type OpenPlan } from '../useOpenedPlan.ts'
import { usePlanShoppingActions } from '../usePlanShoppingActions.ts'
import { getEntryStatusRequestBuilder } from '../writes/canonical.ts'
import { getPlanEntryPdfPrompt, requestPlanDocumentInChat } from './documents.ts'
import type { PlanDetailProps } from './PlanDetail.tsx'
import type { PlanEntryDialog } from './PlanEntryDialogs.tsx'
import { useStableActionCallbacks } from './useStableActionCallbacks.ts'

/**
 * Returns what the buttons and menus on the cards of a plan's entries do.
 *
 * A `PlanNode` is an entry in the tree of a plan. A `PlanItem` is an entry in the flat list, which is
 * all that older plans have. Plans with a tree have both for each entry, and the editor needs the
 * item.
 */
export function usePlanEntryActions(
  { openedPlan, host, threadId, toast, onEdit, onClose }: PlanDetailProps,
  action: Action,
  showDialog: (dialog: PlanEntryDialog) => void,
): CardActions {
  const { plan, entries } = openedPlan
  const attachments = use(AttachmentsContext)
  const { sendNodeToShopping, sendItemToShopping, fetchIngredients } = usePlanShoppingActions(
    openedPlan,
    toast,
  )

  const getItemOfNode = (node: PlanNode): PlanItem => {
    // The node may refer to its item, or the item to its node.
    const item = entries.data?.items.find(
      ({ id, node_uuid }) => id === node.projected_item_id || node_uuid === node.id,
    )
    if (item) return item
    throw new Error('This entry cannot be edited yet. Refresh the plan and try again.')
  }
  const openEntryEditor = (node: PlanNode, options?: { addsComponent: boolean }) =>
    // Nothing is sent here. `run` displays the error if the entry can't be edited yet.
    void action.run('edit', () => {
      const item = getItemOfNode(node)
      onEdit({
        item,
        parentId: node.parent_id ?? '',
        type: getEntryType(item, node),
        ...options,
      })
    })
  const openNewEntryEditor = (parentId: string, type: string) =>
    onEdit({ item: null, parentId, type })

  return useStableActionCallbacks<CardActions>({
    // For plans with a tree of entries:
    editNode: (node) =>
      node.kind === 'section' ? showDialog({ type: 'section', node }) : openEntryEditor(node),
    addEntryInside(node) {
      // A log entry can't contain others, so add another entry to the same log.
      if (node.entry_type === 'log_entry')
        openNewEntryEditor(nearestLogAncestorId(getPlanTree(openedPlan), node), 'log_entry')
      else openNewEntryEditor(node.id, node.default_child_type || 'generic')
    },
    addComponent: (node) => openEntryEditor(node, { addsComponent: true }),
    moveNode: (node) => showDialog({ type: 'move', node }),
    removeNode: (node) => showDialog({ type: 'delete', node }),
    toggleNodeStatus: (node) => toggleNodeStatus(openedPlan, node, toast),
    sendNodeToShopping,
    fetchComponentIngredients: (node, component) =>
      fetchIngredients(getItemOfNode(node), component),

    // For older plans, whose entries are a flat list:
    editItem: (item) => onEdit({ item, parentId: '', type: getEntryType(item, null) }),
    attachComponent: (item) => showDialog({ type: 'component', item }),
    sendItemToShopping: (item) => sendItemToShopping(item),
    fetchItemIngredients: (item) => fetchIngredients(item),
    async writeDocument(item) {
      await requestPlanDocumentInChat(
        host,
        plan.id,
        { threadId, item },
        getPlanEntryPdfPrompt(plan, item),
      )
      onClose()
    },

    // For all plans:
    attach: (target) => attachments?.attach(target),
  })
}

/** Checks off an entry, or reopens it. The checkbox changes immediately. */
async function toggleNodeStatus(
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
