import {
  dictionary,
  flag,
  id,
  jsonText,
  list,
  number,
  object,
  oneOf,
  optional,
  text,
  textId,
  toObjectOrEmpty,
  withDefault,
  type Read,
} from '../../lib/read.ts'
import { getNodeIdsByItemId } from './nodes.ts'

// The service sends the entries of a plan in two forms. `PlanItem` is an entry in a flat list, which
// all plans have. `PlanNode` is the same entry in a tree, in which entries and sections are nested.
// Legacy plans have no tree.

const readEnrichment = object({ state: text, last_error: optional(text) })
export type Enrichment = Read<typeof readEnrichment>

/**
 * A component of a plan's entry, such as a recipe, booking or workout. When one of its fields
 * changes, the whole component is sent to the service.
 */
const readPlanComponent = object({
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
export type PlanComponent = Read<typeof readPlanComponent>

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
  /** Id of the entry's node in the tree of the plan. Empty in legacy plans. */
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
  attributes_json: jsonText(
    object({ role: text, entry_type: text, recipes: list(readPlanComponent) }),
  ),
  supplies: list(readPlanSupply),
  awaiting_enrichment: flag,
  enrichment_state: text,
  last_enrichment_error: text,
  component_enrichment_states: dictionary(readEnrichment),
})

/** Reads an entry in the flat list of a plan. */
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

const readLogReading = object({
  mode: oneOf('measurement', 'add', 'subtract'),
  value: text,
  unit: text,
  recorded_at: text,
})
export type LogReading = Read<typeof readLogReading>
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
  components: list(readPlanComponent),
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
    log: optional(readLogReading)(fields['log']),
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

/** Reads a node of the tree, and those that are nested inside it. */
function readPlanNode(value: unknown): PlanNode | undefined {
  const node = readNodeWithoutChildren(value)
  return node && { ...node, children: list(readPlanNode)(toObjectOrEmpty(value)['children']) }
}

const readStoredEntryType = object({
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
  const type = readStoredEntryType(value)
  return type && { ...type, label: type.label || type.type }
}

/** The tree of a plan, and whether it can be edited. */
const readPlanProductView = object({
  structure_mode: text,
  state: text,
  editable: optional(flag),
  message: text,
  source_text: text,
  entry_types: list(readEntryType),
  tree: list(readPlanNode),
})
export type PlanProductView = Read<typeof readPlanProductView>

const readStoredEntries = object({
  items: list(readPlanItem),
  product_view: optional(readPlanProductView),
})

/** Reads the entries of a plan: the flat list is in `items`, and the tree in `view.tree`. */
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
