import {
  anyId,
  dateWithoutTime,
  dictionary,
  toObjectOrEmpty,
  flag,
  id,
  jsonText,
  list,
  optional,
  number,
  oneOf,
  object,
  text,
  textId,
  withDefault,
  type Read,
  type Reader,
} from '../../lib/read.ts'
import { getNodeIdsByItemId } from './nodes.ts'

export const LINKED_GROUPS = ['calendar', 'reminders', 'supplies', 'documents'] as const
export type LinkedGroup = (typeof LINKED_GROUPS)[number]

const readGroups = <Value>(read: Reader<Value>) =>
  object({ calendar: read, reminders: read, supplies: read, documents: read })

const PLAN_FIELDS = {
  id,
  name: text,
  plan_type: text,
  status: text,
  structure_mode: withDefault(textId, 'legacy'),
  /** Tags of the plan, separated by commas, such as "yard, safety". */
  tags: text,
  /** First day of the plan, such as "2026-12-22", or empty. */
  start_date: dateWithoutTime,
  end_date: dateWithoutTime,
}

/** A plan in the list. */
export const readListedPlan = object({
  ...PLAN_FIELDS,
  /** Number of entries in the plan. Null if the service doesn't count them. */
  item_count: optional(number),
  linked_counts: readGroups(number),
})
export type ListedPlan = Read<typeof readListedPlan>

const readStoredPlan = object({
  ...PLAN_FIELDS,
  /**
   * Version number of the plan, which increases with every change. Each write contains the version
   * on which it's based.
   */
  row_version: number,
  instructions: text,
  folder_id: optional(id),
  rendered_text: text,
  full_text: text,
  source_text: text,
  product_state: text,
  product_editable: withDefault(flag, true),
  product_message: text,
})

export function readPlan(value: unknown) {
  const plan = readStoredPlan(value)
  return (
    plan && {
      ...plan,
      /** The whole plan as text. */
      text: plan.rendered_text || plan.full_text || plan.source_text,
      /** The original text of a plan without entries. */
      source_text: plan.source_text || plan.full_text,
    }
  )
}
export type Plan = Read<typeof readPlan>

const readEnrichment = object({ state: text, last_error: optional(text) })
export type Enrichment = Read<typeof readEnrichment>

/**
 * A component of a plan's entry, such as a recipe, booking or workout. When one of its fields
 * changes, the whole component is sent to the service.
 */
const readComponent = object({
  /** Id of the component. Empty for legacy components, which have no id. */
  id: text,
  type: text,
  title: text,
  url: text,
  notes: text,
  overview: text,
  instructions: text,
  is_placeholder: flag,
  fields: toObjectOrEmpty,
  /** Whether the service has read the web page to which the component links. */
  enrichment: optional(readEnrichment),
})
export type PlanComponent = Read<typeof readComponent>

const readStoredSupply = object({
  /** Id of the supply. It's a number, except in plans with nested entries. */
  id: text,
  supply_uuid: text,
  name: text,
  quantity: optional(number),
  unit: text,
  notes: text,
  component_id: text,
  merge_group: text,
})

function readPlanSupply(value: unknown) {
  const supply = readStoredSupply(value)
  /**
   * The component of the entry to which the supply belongs. Legacy plans call this field
   * `merge_group`. It's empty if the supply is shared by the whole entry.
   */
  return { ...supply, component_id: supply.component_id || supply.merge_group }
}
export type Supply = Read<typeof readPlanSupply>

const readStoredItem = object({
  id,
  /**
   * Id of the entry's node in the tree of the plan. Empty in legacy plans, which have a flat list of
   * entries instead of a tree.
   */
  node_uuid: text,
  parent_node_uuid: text,
  node_kind: text,
  title: text,
  weekday: text,
  item_date: text,
  item_time: text,
  overview: text,
  instructions: text,
  notes: text,
  source_url: text,
  attributes_json: jsonText(object({ role: text, entry_type: text, recipes: list(readComponent) })),
  supplies: list(readPlanSupply),
  awaiting_enrichment: flag,
  enrichment_state: text,
  last_enrichment_error: text,
  component_enrichment_states: dictionary(readEnrichment),
})

/**
 * Reads an entry from the flat list of a plan's entries. Plans with a tree have this list, too,
 * with an entry for each node.
 */
function readPlanItem(value: unknown) {
  const item = readStoredItem(value)
  if (!item) return undefined
  const { role, entry_type, recipes: components } = item.attributes_json
  const state = item.awaiting_enrichment ? 'in_progress' : 'none'
  return {
    ...item,
    role,
    entry_type,
    components,
    enrichment_state: item.enrichment_state || state,
  }
}
export type PlanItem = Read<typeof readPlanItem>

const readLog = object({
  mode: oneOf('measurement', 'add', 'subtract'),
  value: text,
  unit: text,
  recorded_at: text,
})
export type LogReading = Read<typeof readLog>
export type LogMode = LogReading['mode']

const readStoredNode = object({
  id: textId,
  kind: oneOf('item', 'section', 'note'),
  parent_id: optional(textId),
  /** Sort key that determines the position of the node among those on the same level. */
  position: text,
  title: text,
  body: text,
  entry_type: text,
  entry_type_label: text,
  role: text,
  status: text,
  schedule: object({ weekday: text, item_date: text, date: text, item_time: text, time: text }),
  fields: toObjectOrEmpty,
  capabilities: object({
    checkable: flag,
    components: flag,
    shopping_transferable: flag,
    attachable: withDefault(flag, true),
    default_child_type: text,
  }),
  components: list(readComponent),
  supplies: list(readPlanSupply),
  /** Id of the entry (`PlanItem`) that represents this node in the flat list. */
  projected_item_id: optional(id),
})

function readNodeWithoutChildren(value: unknown) {
  const node = readStoredNode(value)
  if (!node) return undefined
  const { schedule, capabilities: can, fields } = node
  return {
    ...node,
    weekday: schedule.weekday,
    item_date: schedule.item_date || schedule.date,
    item_time: schedule.item_time || schedule.time,
    log: optional(readLog)(fields['log']),
    checkable: can.checkable,
    takes_components: can.components,
    shopping_transferable: can.shopping_transferable,
    attachable: can.attachable,
    default_child_type: can.default_child_type,
  }
}

export interface PlanNode extends Read<typeof readNodeWithoutChildren> {
  children: PlanNode[]
}

function readPlanNode(value: unknown): PlanNode | undefined {
  const node = readNodeWithoutChildren(value)
  return node && { ...node, children: list(readPlanNode)(toObjectOrEmpty(value)['children']) }
}

const readStoredType = object({
  type: textId,
  label: text,
  /** Whether entries of this type have a checkbox. */
  checkable: flag,
  /**
   * Whether the editor shows the section for supplies, even if an entry of this type has none yet.
   */
  shopping_fallback: flag,
  components: flag,
})

function readEntryType(value: unknown) {
  const type = readStoredType(value)
  return type && { ...type, label: type.label || type.type }
}

/** The entries of a plan as a tree, and whether it can be edited. */
const readView = object({
  structure_mode: text,
  state: text,
  editable: optional(flag),
  message: text,
  source_text: text,
  entry_types: list(readEntryType),
  tree: list(readPlanNode),
})
export type PlanProductView = Read<typeof readView>

const readStoredEntries = object({ items: list(readPlanItem), product_view: optional(readView) })

/**
 * Reads the entries of a plan, which the service sends in two forms: `items` is a flat list, and
 * `view.tree` contains the same entries as nested nodes. Legacy plans only have the list.
 */
export function readPlanEntries(value: unknown) {
  const { items, product_view: view } = readStoredEntries(value)
  // Some entries don't contain the id of their node in the tree. Find it through the nodes, which
  // contain the id of their entry.
  const nodeIds = getNodeIdsByItemId(view?.tree ?? [])
  return {
    items: items.map((item) => ({
      ...item,
      node_uuid: item.node_uuid || (nodeIds[item.id] ?? ''),
    })),
    view,
  }
}
export type PlanEntries = Read<typeof readPlanEntries>

const readFile = object({
  /** Id of the attached file. Null if the file no longer exists. */
  id: optional(id),
  title: text,
  name: text,
  mime: withDefault(textId, 'application/octet-stream'),
  size: number,
  status: withDefault(textId, 'stored'),
  available: flag,
  preview_url: text,
})
export type LinkedFile = Read<typeof readFile>

/** A file, web page or conversation that is linked to a plan or an entry. */
const readResource = object({
  id: anyId,
  resource_type: text,
  link_role: text,
  label: text,
  external_url: text,
  revision: number,
  position: (place: unknown) => place ?? null,
  created_at: text,
  file: optional(readFile),
  thread: optional(object({ title: text, available: flag, open_url: text })),
})
export type PlanResource = Read<typeof readResource>

const readStoredResources = object({
  available: withDefault(flag, true),
  plan_resources: list(readResource),
  /**
   * Files and links that are attached to each entry of the plan. The keys are node ids or, for
   * entries without a node, "item:" and the id of the entry.
   */
  node_resources: dictionary(list(readResource)),
})

/**
 * Reads the attachments of a plan. If the response doesn't contain any data about them, the service
 * doesn't support attachments.
 */
export const readPlanResources = (value: unknown) =>
  readStoredResources(value ?? { available: false })

/** A calendar event, reminder, supply or document that is linked to a plan. */
const readLinkedAction = object({ id: anyId, action_label: text, fire_at: text, status: text })
export type PlanLinkedAction = Read<typeof readLinkedAction>

export const readLinkedActions = readGroups(list(readLinkedAction))
export type PlanLinkedActions = Read<typeof readLinkedActions>
