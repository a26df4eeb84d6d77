import { use } from 'react'
import type { Action } from '../../../kit/data/index.ts'
import { AttachmentsContext } from '../attachments/PlanAttachmentsProvider.tsx'
import type { CardActions } from '../cards/context.ts'
import { getEntryType } from '../editor/draft.ts'
import { isCompletedEntryStatus } from '../kinds.ts'
import { changeNodeInTree, nearestLogAncestorId, updateTree } from '../nodes.ts'
import type { PlanItem, PlanNode } from '../records.ts'
import { getPlanTree } from '../useOpenedPlan.ts'
import { usePlanShoppingActions } from '../usePlanShoppingActions.ts'
import { getEntryStatusRequestBuilder } from '../writes/canonical.ts'
import { getPlanEntryPdfPrompt, requestPlanDocumentInChat } from './documents.ts'
import type { PlanDetailProps } from './PlanDetail.tsx'
import type { PlanEntryDialog } from './PlanEntryDialogs.tsx'
import { useStableActionCallbacks } from './useStableActionCallbacks.ts'

/** Returns what the buttons and menus on the cards of a plan's entries do. */
export function usePlanEntryActions(
  { openedPlan, host, threadId, toast, onEdit, onClose }: PlanDetailProps,
  action: Action,
  showDialog: (dialog: PlanEntryDialog) => void,
): CardActions {
  const { plan, entries, send } = openedPlan
  const attachments = use(AttachmentsContext)
  const shoppingActions = usePlanShoppingActions(openedPlan, toast)

  const getEditableItemOfNode = (node: PlanNode): PlanItem => {
    const item = entries.data?.items.find(
      ({ id, node_uuid }) => id === node.projected_item_id || node_uuid === node.id,
    )
    if (item) return item
    throw new Error('This entry cannot be edited yet. Refresh the plan and try again.')
  }
  const openEntryEditor = (node: PlanNode, addsComponent = false) =>
    void action.run('edit', () => {
      const item = getEditableItemOfNode(node)
      onEdit({
        item,
        parentId: node.parent_id ?? '',
        type: getEntryType(item, node),
        addsComponent,
      })
    })
  const openNewEntryEditor = (parentId: string, type: string) =>
    onEdit({ item: null, parentId, type })

  return useStableActionCallbacks<CardActions>({
    edit: (node) =>
      node.kind === 'section' ? showDialog({ type: 'section', node }) : openEntryEditor(node),
    addComponent: (node) => openEntryEditor(node, true),
    addEntryInside(node) {
      if (node.entry_type === 'log_entry')
        openNewEntryEditor(nearestLogAncestorId(getPlanTree(openedPlan), node), 'log_entry')
      else openNewEntryEditor(node.id, node.default_child_type || 'generic')
    },
    move: (node) => showDialog({ type: 'move', node }),
    remove: (node) => showDialog({ type: 'delete', node }),
    async toggleStatus({ id, title, status: currentStatus }) {
      const status = isCompletedEntryStatus(currentStatus) ? 'pending' : 'completed'
      await entries.changeOptimistically(
        () =>
          send({
            sets: ['status', id, status],
            buildRequest: getEntryStatusRequestBuilder(id, status),
            errorMessage: 'Failed to update this entry’s status.',
            conflictMessage:
              'This plan changed elsewhere. Quorvin refreshed it; please try the status change again.',
          }),
        (current) => updateTree(current, (nodes) => changeNodeInTree(nodes, id, { status })),
        title,
      )
      toast(status === 'completed' ? `Marked “${title}” complete.` : `Reopened “${title}”.`)
    },
    sendToShopping: shoppingActions.sendNodeToShopping,
    fetchComponent: (node, component) =>
      shoppingActions.fetchIngredients(getEditableItemOfNode(node), component),
    editItem: (item) => onEdit({ item, parentId: '', type: getEntryType(item, null) }),
    attachComponent: (item) => showDialog({ type: 'component', item }),
    sendItemToShopping: (item) => shoppingActions.sendItemToShopping(item),
    fetchItem: (item) => shoppingActions.fetchIngredients(item),
    async writeDocument(item) {
      await requestPlanDocumentInChat(
        host,
        plan.id,
        { threadId, item },
        getPlanEntryPdfPrompt(plan, item),
      )
      onClose()
    },
    attach: (target) => attachments?.attach(target),
  })
}
