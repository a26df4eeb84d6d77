import {
  dictionary,
  flag,
  id,
  jsonText,
  list,
  object,
  optional,
  text,
  type Read,
} from '../../lib/read.ts'
import { readEnrichment, readPlanComponent, readPlanSupply } from './componentRecords.ts'
import { getNodeIdsByItemId } from './nodes.ts'
import { readPlanProductView } from './treeRecords.ts'

// The service sends the entries of a plan in two forms. `PlanItem` is an entry in a flat list, which
// all plans have. `PlanNode` is the same entry in a tree, in which entries and sections are nested.
// Legacy plans have no tree.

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
  const defaultEnrichmentState = item.awaiting_enrichment ? 'in_progress' : 'none'
  return {
    ...item,
    role,
    entry_type,
    components,
    enrichment_state: item.enrichment_state || defaultEnrichmentState,
  }
}
export type PlanItem = Read<typeof readPlanItem>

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
