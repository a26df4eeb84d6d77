import { nodeIdsByItem } from './nodes.ts'
import {
  LINKED_GROUPS,
  type Enrichment,
  type LinkedGroup,
  type ListedPlan,
  type LogMode,
  type LogReading,
  type Plan,
  type PlanComponent,
  type PlanEntries,
  type PlanItem,
  type PlanLinkedAction,
  type PlanLinkedActions,
  type PlanNode,
  type PlanProductView,
  type PlanResource,
  type PlanResources,
  type Supply,
} from './records.ts'

type Stored = Record<string, unknown>

/** Whatever is missing or strange in an answer becomes an empty value here, and nowhere else. */
const object = (value: unknown): Stored =>
  typeof value === 'object' && value !== null && !Array.isArray(value) ? (value as Stored) : {}
export const list = (value: unknown): Stored[] => (Array.isArray(value) ? value.map(object) : [])
const text = (value: unknown): string =>
  typeof value === 'string' ? value : typeof value === 'number' ? String(value) : ''
const number = (value: unknown): number | null => {
  const amount = typeof value === 'string' && value.trim() === '' ? Number.NaN : Number(value)
  return value === null || value === undefined || Number.isNaN(amount) ? null : amount
}
const firstText = (...values: unknown[]): string => values.map(text).find(Boolean) ?? ''

export const readListedPlan = (plan: Stored): ListedPlan => {
  const counts = object(plan['linked_counts'])
  return {
    ...readFacts(plan),
    item_count: typeof plan['item_count'] === 'number' ? plan['item_count'] : null,
    linked_counts: inGroups((group) => number(counts[group]) ?? 0),
  }
}

export function readPlan(value: unknown): Plan {
  const plan = object(value)
  return {
    ...readFacts(plan),
    row_version: number(plan['row_version']) ?? 0,
    instructions: text(plan['instructions']),
    folder_id: number(plan['folder_id']),
    text: firstText(plan['rendered_text'], plan['full_text'], plan['source_text']),
    source_text: firstText(plan['source_text'], plan['full_text']),
    product_state: text(plan['product_state']),
    product_editable: plan['product_editable'] !== false,
    product_message: text(plan['product_message']),
  }
}

const readFacts = (plan: Stored) => ({
  id: number(plan['id']) ?? 0,
  name: text(plan['name']),
  plan_type: text(plan['plan_type']),
  status: text(plan['status']),
  structure_mode: text(plan['structure_mode']) || 'legacy',
  tags: text(plan['tags']),
  start_date: text(plan['start_date']),
  end_date: text(plan['end_date']),
})

export function readEntries(answer: Stored): PlanEntries {
  const view = answer['product_view'] ? readView(object(answer['product_view'])) : null
  // Some entries are known to the tree alone by the id of their entry.
  const nodeIds = nodeIdsByItem(view?.tree ?? [])
  const items = list(answer['items']).map(readItem)
  return {
    items: items.map((item) => ({
      ...item,
      node_uuid: item.node_uuid || (nodeIds[item.id] ?? ''),
    })),
    view,
  }
}

function readView(view: Stored): PlanProductView {
  return {
    structure_mode: text(view['structure_mode']),
    state: text(view['state']),
    editable: typeof view['editable'] === 'boolean' ? view['editable'] : null,
    message: text(view['message']),
    source_text: text(view['source_text']),
    entry_types: list(view['entry_types']).map((type) => ({
      type: text(type['type']),
      label: firstText(type['label'], type['type']),
      checkable: type['checkable'] === true,
      shopping_fallback: type['shopping_fallback'] === true,
      components: type['components'] === true,
    })),
    tree: list(view['tree']).map(readNode),
  }
}

function readNode(node: Stored): PlanNode {
  const { kind, parent_id } = node
  const schedule = object(node['schedule'])
  const fields = object(node['fields'])
  const can = object(node['capabilities'])
  return {
    id: text(node['id']),
    kind: kind === 'section' || kind === 'note' ? kind : 'item',
    parent_id: text(parent_id) || null,
    position: text(node['position']),
    title: text(node['title']),
    body: text(node['body']),
    entry_type: text(node['entry_type']),
    entry_type_label: text(node['entry_type_label']),
    role: text(node['role']),
    status: text(node['status']) || null,
    weekday: text(schedule['weekday']),
    item_date: firstText(schedule['item_date'], schedule['date']),
    item_time: firstText(schedule['item_time'], schedule['time']),
    fields,
    log: fields['log'] ? readLog(object(fields['log'])) : null,
    checkable: can['checkable'] === true,
    takes_components: Boolean(can['components']),
    shopping_transferable: Boolean(can['shopping_transferable']),
    attachable: can['attachable'] !== false,
    default_child_type: text(can['default_child_type']),
    components: list(node['components']).map(readComponent),
    supplies: list(node['supplies']).map(readSupply),
    projected_item_id: number(node['projected_item_id']),
    children: list(node['children']).map(readNode),
  }
}

const readLog = (log: Stored): LogReading => ({
  mode: (['add', 'subtract'] as LogMode[]).find((mode) => mode === log['mode']) ?? 'measurement',
  value: text(log['value']),
  unit: text(log['unit']),
  recorded_at: text(log['recorded_at']),
})

const readComponent = (component: Stored): PlanComponent => ({
  ...component,
  id: text(component['id']),
  type: text(component['type']),
  title: text(component['title']),
  url: text(component['url']),
  notes: text(component['notes']),
  overview: text(component['overview']),
  instructions: text(component['instructions']),
  is_placeholder: component['is_placeholder'] === true,
  fields: object(component['fields']),
  enrichment: component['enrichment'] ? readEnrichment(component['enrichment']) : null,
})

const readEnrichment = (value: unknown): Enrichment => {
  const { state, last_error } = object(value)
  return { state: text(state), ...(text(last_error) && { last_error: text(last_error) }) }
}

const readSupply = (supply: Stored): Supply => ({
  id: text(supply['id']),
  supply_uuid: text(supply['supply_uuid']),
  name: text(supply['name']),
  quantity: number(supply['quantity']),
  unit: text(supply['unit']),
  notes: text(supply['notes']),
  component_id: firstText(supply['component_id'], supply['merge_group']),
})

function readItem(item: Stored): PlanItem {
  const attributes = object(item['attributes_json'])
  const states = Object.entries(object(item['component_enrichment_states']))
  return {
    id: number(item['id']) ?? 0,
    node_uuid: text(item['node_uuid']),
    parent_node_uuid: text(item['parent_node_uuid']),
    node_kind: text(item['node_kind']),
    title: text(item['title']),
    weekday: text(item['weekday']),
    item_date: text(item['item_date']),
    item_time: text(item['item_time']),
    overview: text(item['overview']),
    instructions: text(item['instructions']),
    notes: text(item['notes']),
    source_url: text(item['source_url']),
    role: text(attributes['role']),
    entry_type: text(attributes['entry_type']),
    components: list(attributes['recipes']).map(readComponent),
    supplies: list(item['supplies']).map(readSupply),
    enrichment_state:
      text(item['enrichment_state']) || (item['awaiting_enrichment'] ? 'in_progress' : 'none'),
    last_enrichment_error: text(item['last_enrichment_error']),
    component_enrichment_states: Object.fromEntries(
      states.map(([id, state]) => [id, readEnrichment(state)]),
    ),
  }
}

/** Without an answer about them the service can't keep any. */
export function readResources(value: unknown): PlanResources {
  const resources = object(value)
  return {
    available: value !== undefined && resources['available'] !== false,
    plan_resources: list(resources['plan_resources']).map(readResource),
    node_resources: Object.fromEntries(
      Object.entries(object(resources['node_resources'])).map(([entry, found]) => [
        entry,
        list(found).map(readResource),
      ]),
    ),
  }
}

function readResource(resource: Stored): PlanResource {
  const file = object(resource['file'])
  const thread = object(resource['thread'])
  return {
    id: number(resource['id']) ?? 0,
    resource_type: text(resource['resource_type']),
    link_role: text(resource['link_role']),
    label: text(resource['label']),
    external_url: text(resource['external_url']),
    revision: number(resource['revision']) ?? 0,
    position: resource['position'] ?? null,
    created_at: text(resource['created_at']),
    file: resource['file']
      ? {
          id: number(file['id']) ?? 0,
          title: text(file['title']),
          name: text(file['name']),
          mime: text(file['mime']) || 'application/octet-stream',
          size: number(file['size']) ?? 0,
          status: text(file['status']) || 'stored',
          available: file['available'] === true,
          preview_url: text(file['preview_url']),
        }
      : null,
    thread: resource['thread']
      ? {
          title: text(thread['title']),
          available: thread['available'] === true,
          open_url: text(thread['open_url']),
        }
      : null,
  }
}

export const readLinkedActions = (value: unknown): PlanLinkedActions =>
  inGroups((group) => list(object(value)[group]).map(readLinkedAction))

const readLinkedAction = (action: Stored): PlanLinkedAction => ({
  id: number(action['id']) ?? 0,
  action_label: text(action['action_label']),
  fire_at: text(action['fire_at']),
  status: text(action['status']),
})

const inGroups = <Value>(valueOf: (group: LinkedGroup) => Value) =>
  Object.fromEntries(LINKED_GROUPS.map((group) => [group, valueOf(group)])) as Record<
    LinkedGroup,
    Value
  >
