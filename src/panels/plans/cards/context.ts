import { createRequiredContext } from '../../../kit/data/index.ts'
import type { PlanAttachTarget } from '../attachments/requests.ts'
import type { PlanComponent } from '../componentRecords.ts'
import type { PlanItem } from '../entryRecords.ts'
import type { PlanNode } from '../treeRecords.ts'
import type { PlanResource } from '../linkedRecords.ts'

/**
 * Actions for the entries of a plan. If an action sends a request, its promise resolves when the
 * request has ended.
 */
export interface CardActions {
  // For plans with a tree, whose entries are nodes:
  editNode: (node: PlanNode) => void
  addEntryInNode: (node: PlanNode) => void
  addComponentToNode: (node: PlanNode) => void
  moveNode: (node: PlanNode) => void
  deleteNode: (node: PlanNode) => void
  toggleNodeStatus: (node: PlanNode) => Promise<unknown>
  sendNodeToShopping: (node: PlanNode) => Promise<unknown>
  fetchComponentIngredients: (node: PlanNode, component: PlanComponent) => Promise<unknown>

  // For legacy plans, whose entries are items of a flat list:
  editItem: (item: PlanItem) => void
  attachComponentToItem: (item: PlanItem) => void
  sendItemToShopping: (item: PlanItem) => Promise<unknown>
  fetchItemIngredients: (item: PlanItem) => Promise<unknown>
  createItemDocument: (item: PlanItem) => Promise<unknown>

  // For all plans:
  attachFileOrLink: (target: PlanAttachTarget) => void
}

export interface CardContextValue {
  actions: CardActions
  planType: string
  isEditable: boolean
  /** Whether files and web pages can be attached to the entries. */
  canAttach: boolean
  /**
   * Files and links that are attached to each entry of the plan. The keys are node ids or, for
   * entries without a node, "item:" and the id of the entry.
   */
  resources: Record<string, PlanResource[]>
}

/**
 * Data and actions that all cards share. They only change with the plan itself, so that checking an
 * entry re-renders a single card.
 */
export const [CardContext, useCardContext] = createRequiredContext<CardContextValue>('CardContext')
