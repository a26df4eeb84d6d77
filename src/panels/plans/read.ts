import { fieldsOf, recordsOf, textOf, type Fields } from '../../lib/read.ts'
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

/** Whatever is missing or strange in an answer becomes an empty value here, and nowhere else. */
const number = (value: unknown): number | null => {
  const amount = typeof value === 'string' && value.trim() === '' ? Number.NaN : Number(value)
  return value === null || value === undefined || Number.isNaN(amount) ? null : amount
}
const firstText = (...values: unknown[]): string => values.map(textOf).find(Boolean) ?? ''

export const readListedPlan = (plan: Fields): ListedPlan => {
  const counts = fieldsOf(plan['linked_counts'])
  return {
    ...readFacts(plan),
    item_count: typeof plan['item_count'] === 'number' ? plan['item_count'] : null,
    linked_counts: inGroups((group) => number(counts[group]) ?? 0),
  }
}

export function readPlan(value: unknown): Plan {
  const plan = fieldsOf(value)
  return {
    ...readFacts(plan),
    row_version: number(plan['row_version']) ?? 0,
    instructions: textOf(plan['instructions']),
    folder_id: number(plan['folder_id']),
    text: firstText(plan['rendered_text'], plan['full_text'], plan['source_text']),
    source_text: firstText(plan['source_text'], plan['full_text']),
    product_state: textOf(plan['product_state']),
    product_editable: plan['product_editable'] !== false,
    product_message: textOf(plan['product_message']),
  }
}

const readFacts = (plan: Fields) => ({
  id: number(plan['id']) ?? 0,
  name: textOf(plan['name']),
  plan_type: textOf(plan['plan_type']),
  status: textOf(plan['status']),
  structure_mode: textOf(plan['structure_mode']) || 'legacy',
  tags: textOf(plan['tags']),
  start_date: textOf(plan['start_date']),
  end_date: textOf(plan['end_date']),
})

export function readEntries(answer: Fields): PlanEntries {
  const view = answer['product_view'] ? readView(fieldsOf(answer['product_view'])) : null
  // Some entries are known to the tree alone by the id of their entry.
  const nodeIds = nodeIdsByItem(view?.tree ?? [])
  const items = recordsOf(answer['items']).map(readItem)
  return {
    items: items.map((item) => ({
      ...item,
      node_uuid: item.node_uuid || (nodeIds[item.id] ?? ''),
    })),
    view,
  }
}

function readView(view: Fields): PlanProductView {
  return {
    structure_mode: textOf(view['structure_mode']),
    state: textOf(view['state']),
    editable: typeof view['editable'] === 'boolean' ? view['editable'] : null,
    message: textOf(view['message']),
    source_text: textOf(view['source_text']),
    entry_types: recordsOf(view['entry_types']).map((type) => ({
      type: textOf(type['type']),
      label: firstText(type['label'], type['type']),
      checkable: type['checkable'] === true,
      shopping_fallback: type['shopping_fallback'] === true,
      components: type['components'] === true,
    })),
    tree: recordsOf(view['tree']).map(readNode),
  }
}

function readNode(node: Fields): PlanNode {
  const { kind, parent_id } = node
  const schedule = fieldsOf(node['schedule'])
  const fields = fieldsOf(node['fields'])
  const can = fieldsOf(node['capabilities'])
  return {
    id: textOf(node['id']),
    kind: kind === 'section' || kind === 'note' ? kind : 'item',
    parent_id: textOf(parent_id) || null,
    position: textOf(node['position']),
    title: textOf(node['title']),
    body: textOf(node['body']),
    entry_type: textOf(node['entry_type']),
    entry_type_label: textOf(node['entry_type_label']),
    role: textOf(node['role']),
    status: textOf(node['status']) || null,
    weekday: textOf(schedule['weekday']),
    item_date: firstText(schedule['item_date'], schedule['date']),
    item_time: firstText(schedule['item_time'], schedule['time']),
    fields,
    log: fields['log'] ? readLog(fieldsOf(fields['log'])) : null,
    checkable: can['checkable'] === true,
    takes_components: Boolean(can['components']),
    shopping_transferable: Boolean(can['shopping_transferable']),
    attachable: can['attachable'] !== false,
    default_child_type: textOf(can['default_child_type']),
    components: recordsOf(node['components']).map(readComponent),
    supplies: recordsOf(node['supplies']).map(readSupply),
    projected_item_id: number(node['projected_item_id']),
    children: recordsOf(node['children']).map(readNode),
  }
}

const readLog = (log: Fields): LogReading => ({
  mode: (['add', 'subtract'] as LogMode[]).find((mode) => mode === log['mode']) ?? 'measurement',
  value: textOf(log['value']),
  unit: textOf(log['unit']),
  recorded_at: textOf(log['recorded_at']),
})

const readComponent = (component: Fields): PlanComponent => ({
  ...component,
  id: textOf(component['id']),
  type: textOf(component['type']),
  title: textOf(component['title']),
  url: textOf(component['url']),
  notes: textOf(component['notes']),
  overview: textOf(component['overview']),
  instructions: textOf(component['instructions']),
  is_placeholder: component['is_placeholder'] === true,
  fields: fieldsOf(component['fields']),
  enrichment: component['enrichment'] ? readEnrichment(component['enrichment']) : null,
})

const readEnrichment = (value: unknown): Enrichment => {
  const { state, last_error } = fieldsOf(value)
  return { state: textOf(state), ...(textOf(last_error) && { last_error: textOf(last_error) }) }
}

const readSupply = (supply: Fields): Supply => ({
  id: textOf(supply['id']),
  supply_uuid: textOf(supply['supply_uuid']),
  name: textOf(supply['name']),
  quantity: number(supply['quantity']),
  unit: textOf(supply['unit']),
  notes: textOf(supply['notes']),
  component_id: firstText(supply['component_id'], supply['merge_group']),
})

function readItem(item: Fields): PlanItem {
  const attributes = fieldsOf(item['attributes_json'])
  const states = Object.entries(fieldsOf(item['component_enrichment_states']))
  return {
    id: number(item['id']) ?? 0,
    node_uuid: textOf(item['node_uuid']),
    parent_node_uuid: textOf(item['parent_node_uuid']),
    node_kind: textOf(item['node_kind']),
    title: textOf(item['title']),
    weekday: textOf(item['weekday']),
    item_date: textOf(item['item_date']),
    item_time: textOf(item['item_time']),
    overview: textOf(item['overview']),
    instructions: textOf(item['instructions']),
    notes: textOf(item['notes']),
    source_url: textOf(item['source_url']),
    role: textOf(attributes['role']),
    entry_type: textOf(attributes['entry_type']),
    components: recordsOf(attributes['recipes']).map(readComponent),
    supplies: recordsOf(item['supplies']).map(readSupply),
    enrichment_state:
      textOf(item['enrichment_state']) || (item['awaiting_enrichment'] ? 'in_progress' : 'none'),
    last_enrichment_error: textOf(item['last_enrichment_error']),
    component_enrichment_states: Object.fromEntries(
      states.map(([id, state]) => [id, readEnrichment(state)]),
    ),
  }
}

/** Without an answer about them the service can't keep any. */
export function readResources(value: unknown): PlanResources {
  const resources = fieldsOf(value)
  return {
    available: value !== undefined && resources['available'] !== false,
    plan_resources: recordsOf(resources['plan_resources']).map(readResource),
    node_resources: Object.fromEntries(
      Object.entries(fieldsOf(resources['node_resources'])).map(([entry, found]) => [
        entry,
        recordsOf(found).map(readResource),
      ]),
    ),
  }
}

function readResource(resource: Fields): PlanResource {
  const file = fieldsOf(resource['file'])
  const thread = fieldsOf(resource['thread'])
  return {
    id: number(resource['id']) ?? 0,
    resource_type: textOf(resource['resource_type']),
    link_role: textOf(resource['link_role']),
    label: textOf(resource['label']),
    external_url: textOf(resource['external_url']),
    revision: number(resource['revision']) ?? 0,
    position: resource['position'] ?? null,
    created_at: textOf(resource['created_at']),
    file: resource['file']
      ? {
          id: number(file['id']) ?? 0,
          title: textOf(file['title']),
          name: textOf(file['name']),
          mime: textOf(file['mime']) || 'application/octet-stream',
          size: number(file['size']) ?? 0,
          status: textOf(file['status']) || 'stored',
          available: file['available'] === true,
          preview_url: textOf(file['preview_url']),
        }
      : null,
    thread: resource['thread']
      ? {
          title: textOf(thread['title']),
          available: thread['available'] === true,
          open_url: textOf(thread['open_url']),
        }
      : null,
  }
}

export const readLinkedActions = (value: unknown): PlanLinkedActions =>
  inGroups((group) => recordsOf(fieldsOf(value)[group]).map(readLinkedAction))

const readLinkedAction = (action: Fields): PlanLinkedAction => ({
  id: number(action['id']) ?? 0,
  action_label: textOf(action['action_label']),
  fire_at: textOf(action['fire_at']),
  status: textOf(action['status']),
})

const inGroups = <Value>(valueOf: (group: LinkedGroup) => Value) =>
  Object.fromEntries(LINKED_GROUPS.map((group) => [group, valueOf(group)])) as Record<
    LinkedGroup,
    Value
  >
