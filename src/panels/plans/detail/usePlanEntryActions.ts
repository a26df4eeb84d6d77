import { use } from 'react'
import type { Action } from '../../../kit/data/index.ts'
import { AttachmentsContext } from '../attachments/PlanAttachmentsProvider.tsx'
import type { CardActions } from '../cards/context.ts'
import { getEntryType } from '../kinds.ts'
import { nearestLogAncestorId } from '../logs.ts'
import type { PlanItem } from '../entryRecords.ts'
import type { PlanNode } from '../treeRecords.ts'
import { getPlanTree } from '../useOpenedPlan.ts'
import { usePlanShoppingActions } from '../usePlanShoppingActions.ts'
import { getPlanEntryPdfPrompt, requestPlanDocumentInChat } from './documents.ts'
import type { PlanDetailProps } from './PlanDetail.tsx'
import type { PlanEntryDialog } from './PlanEntryDialogs.tsx'
import { toggleNodeStatus } from './toggleNodeStatus.ts'
import { useStableActionCallbacks } from './useStableActionCallbacks.ts'

/**
 * Returns what the buttons and menus on the cards of a plan's entries do.
 *
 * A `PlanNode` is an entry in the tree of a plan. A `PlanItem` is an entry in the flat list, which is
 * all that legacy plans have. Plans with a tree have both for each entry, and the editor needs the
 * item.
 */
export function usePlanEntryActions(
  { openedPlan, host, threadId, toast, onEdit, onClose }: PlanDetailProps,
  actionRunner: Action,
  showDialog: (dialog: PlanEntryDialog) => void,
): CardActions {
  const { plan, entries } = openedPlan
  const attachments = use(AttachmentsContext)
  const { sendNodeToShopping, sendItemToShopping, fetchIngredients } = usePlanShoppingActions(
    openedPlan,
    toast,
  )

  /** Throws an error for the user if the entry has no item yet. Call this in an action. */
  const getItemOfNode = (node: PlanNode): PlanItem => {
    // The node may refer to its item, or the item to its node.
    const item = entries.data?.items.find(
      ({ id, node_uuid }) => id === node.projected_item_id || node_uuid === node.id,
    )
    if (item) return item
    throw new Error('This entry cannot be edited yet. Refresh the plan and try again.')
  }
  const openEntryEditor = (node: PlanNode, options?: { addsComponent: boolean }) =>
    void actionRunner.run('edit', () => {
      const item = getItemOfNode(node)
      const type = getEntryType(item, node)
      onEdit({ item, parentId: node.parent_id ?? '', type, ...options })
    })
  const openNewEntryEditor = (parentId: string, type: string) =>
    onEdit({ item: null, parentId, type })

  return useStableActionCallbacks<CardActions>({
    // For plans with a tree of entries:
    editNode: (node) =>
      node.kind === 'section' ? showDialog({ type: 'section', node }) : openEntryEditor(node),
    addEntryInNode(node) {
      // A log entry can't contain others, so add another entry to the same log.
      if (node.entry_type === 'log_entry')
        openNewEntryEditor(nearestLogAncestorId(getPlanTree(openedPlan), node), 'log_entry')
      else openNewEntryEditor(node.id, node.capabilities.default_child_type || 'generic')
    },
    addComponentToNode: (node) => openEntryEditor(node, { addsComponent: true }),
    moveNode: (node) => showDialog({ type: 'move', node }),
    deleteNode: (node) => showDialog({ type: 'delete', node }),
    toggleNodeStatus: (node) => toggleNodeStatus(openedPlan, node, toast),
    sendNodeToShopping,
    // If the entry has no item yet, this throws an error, which the component's row then shows.
    fetchComponentIngredients: (node, component) =>
      fetchIngredients(getItemOfNode(node), component),

    // For legacy plans, whose entries are a flat list:
    editItem: (item) => onEdit({ item, parentId: '', type: getEntryType(item, null) }),
    attachComponentToItem: (item) => showDialog({ type: 'component', item }),
    sendItemToShopping,
    fetchItemIngredients: fetchIngredients,
    async createItemDocument(item) {
      await requestPlanDocumentInChat(
        host,
        plan.id,
        { threadId, item },
        getPlanEntryPdfPrompt(plan, item),
      )
      onClose()
    },

    // For all plans:
    attachFileOrLink: (target) => attachments?.attach(target),
  })
}
