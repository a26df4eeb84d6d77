import { createRequiredContext } from '../../../kit/data/index.ts'
import type { PlanAttachTarget } from '../attachments/requests.ts'
import type { PlanComponent, PlanItem, PlanNode, PlanResource } from '../records.ts'

/**
 * Actions for the entries of a plan. If an action sends a request, its promise resolves when the
 * request has ended.
 */
export interface CardActions {
  edit: (node: PlanNode) => void
  addEntryInside: (node: PlanNode) => void
  addComponent: (node: PlanNode) => void
  move: (node: PlanNode) => void
  remove: (node: PlanNode) => void
  toggleStatus: (node: PlanNode) => Promise<unknown>
  sendToShopping: (node: PlanNode) => Promise<unknown>
  fetchComponent: (node: PlanNode, component: PlanComponent) => Promise<unknown>
  editItem: (item: PlanItem) => void
  attachComponent: (item: PlanItem) => void
  sendItemToShopping: (item: PlanItem) => Promise<unknown>
  fetchItem: (item: PlanItem) => Promise<unknown>
  writeDocument: (item: PlanItem) => Promise<unknown>
  attach: (target: PlanAttachTarget) => void
}

export interface CardsContextValue {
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
export const [CardsContext, useCards] = createRequiredContext<CardsContextValue>('CardsContext')
