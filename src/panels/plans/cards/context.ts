import { createRequiredContext } from '../../../kit/data/index.ts'
import type { PlanAttachTarget } from '../attachments/requests.ts'
import type { PlanComponent, PlanItem, PlanNode, PlanResource } from '../records.ts'

/** What the cards of a plan's entries can do. What is sent ends when its answer is there. */
export interface CardActions {
  edit: (node: PlanNode) => void
  addInside: (node: PlanNode) => void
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

export interface CardsFrame {
  actions: CardActions
  planType: string
  isEditable: boolean
  /** The service can keep links to files and pages. */
  canAttach: boolean
  /** By node, or by "item:" and the id of an entry. */
  resources: Record<string, PlanResource[]>
}

/** All cards share it; it changes only with the plan itself, so that a tick draws one card. */
export const [CardsContext, useCards] = createRequiredContext<CardsFrame>('CardsContext')
