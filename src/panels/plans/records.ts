import type { PlanEntryType } from './kinds.ts'

/** A plan as the list has it. */
export interface ListedPlan {
  id: number
  name: string
  plan_type: string
  status: string
  structure_mode: string
  /** "yard, safety" */
  tags: string
  /** "2026-12-22", or empty. */
  start_date: string
  end_date: string
  /** Null where the service doesn't count them. */
  item_count: number | null
  linked_counts: Record<LinkedGroup, number>
}

export const LINKED_GROUPS = ['calendar', 'reminders', 'supplies', 'documents'] as const
export type LinkedGroup = (typeof LINKED_GROUPS)[number]

export interface Plan extends Omit<ListedPlan, 'item_count' | 'linked_counts'> {
  /** Counts the writes: each names the one that it was made over. */
  row_version: number
  instructions: string
  folder_id: number | null
  /** All of the plan in words. */
  text: string
  /** What was stored of a plan that has no entries. */
  source_text: string
  product_state: string
  product_editable: boolean
  product_message: string
}

/** A recipe, booking, workout or other detail of an entry. Further fields of the service stay in it. */
export interface PlanComponent {
  id: string
  type: string
  title: string
  url: string
  notes: string
  overview: string
  instructions: string
  is_placeholder: boolean
  fields: Record<string, unknown>
  /** How far the service is with reading its address. */
  enrichment: Enrichment | null
  [further: string]: unknown
}

export interface Enrichment {
  state: string
  last_error?: string
}

export interface Supply {
  /** A number, or the text that a tree has for it. */
  id: string
  supply_uuid: string
  name: string
  quantity: number | null
  unit: string
  notes: string
  /** Empty where all of the entry shares it. */
  component_id: string
}

/** One entry of a plan: of a flat list, or how a node of the tree is kept there too. */
export interface PlanItem {
  id: number
  /** Empty in plans without a tree. */
  node_uuid: string
  parent_node_uuid: string
  node_kind: string
  title: string
  weekday: string
  item_date: string
  item_time: string
  overview: string
  instructions: string
  notes: string
  source_url: string
  role: string
  entry_type: string
  components: PlanComponent[]
  supplies: Supply[]
  enrichment_state: string
  last_enrichment_error: string
  component_enrichment_states: Record<string, Enrichment>
}

export type LogMode = 'measurement' | 'add' | 'subtract'

export interface LogReading {
  mode: LogMode
  value: string
  unit: string
  recorded_at: string
}

export interface PlanNode {
  id: string
  kind: 'section' | 'note' | 'item'
  parent_id: string | null
  /** Orders it among its siblings. */
  position: string
  title: string
  body: string
  entry_type: string
  entry_type_label: string
  role: string
  status: string | null
  weekday: string
  item_date: string
  item_time: string
  fields: Record<string, unknown>
  log: LogReading | null
  checkable: boolean
  takes_components: boolean
  shopping_transferable: boolean
  attachable: boolean
  default_child_type: string
  components: PlanComponent[]
  supplies: Supply[]
  /** The entry of the flat list that stands for it. */
  projected_item_id: number | null
  children: PlanNode[]
}

/** How the service has read a plan. */
export interface PlanProductView {
  structure_mode: string
  state: string
  editable: boolean | null
  message: string
  source_text: string
  entry_types: PlanEntryType[]
  tree: PlanNode[]
}

export interface PlanEntries {
  items: PlanItem[]
  view: PlanProductView | null
}

/** A file, page or conversation that belongs to a plan or to one of its entries. */
export interface PlanResource {
  id: number
  resource_type: string
  link_role: string
  label: string
  external_url: string
  revision: number
  position: unknown
  created_at: string
  file: LinkedFile | null
  thread: { title: string; available: boolean; open_url: string } | null
}

export interface LinkedFile {
  id: number
  title: string
  name: string
  mime: string
  size: number
  status: string
  available: boolean
  preview_url: string
}

export interface PlanResources {
  /** False where the service can't keep any. */
  available: boolean
  plan_resources: PlanResource[]
  /** By the id of a node, or by "item:" and the id of an entry. */
  node_resources: Record<string, PlanResource[]>
}

export interface PlanLinkedAction {
  id: number
  action_label: string
  fire_at: string
  status: string
}

export type PlanLinkedActions = Record<LinkedGroup, PlanLinkedAction[]>
