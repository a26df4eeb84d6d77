import { randomUUID } from 'node:crypto'
import { DEFAULT_PLAN_ENTRY_TYPES, entryNodeTypeName } from '../../../src/panels/plans/kinds.ts'

/**
 * A stored entry of a plan. The app refers to it by its UUID if the plan is a tree, and by its ID
 * if the plan is a flat list.
 */
export interface StoredEntry {
  id: number
  plan_id: number
  uuid: string
  parent_id: string | null
  position: string
  kind: 'section' | 'note' | 'item'
  role: string
  title: string
  body: string | null
  status: string | null
  schedule: { weekday?: string | null; item_date?: string | null; item_time?: string | null }
  overview: string | null
  instructions: string | null
  notes: string | null
  source_url: string | null
  fields: Record<string, unknown>
  components: StoredComponent[]
  supplies: StoredSupply[]
}

export interface StoredComponent {
  id: string
  type?: string
  title: string
  url?: string
  notes?: string
  overview?: string
  instructions?: string
  enrichment?: { state: string; last_error?: string }
  [field: string]: unknown
}

export interface StoredSupply {
  id: number
  uuid: string
  name: string
  quantity: number | null
  unit: string | null
  notes: string | null
  component_id: string | null
}

export const createBlankPlanEntry = (): Partial<StoredEntry> => ({
  uuid: randomUUID(),
  parent_id: null,
  position: 'a000001',
  kind: 'item',
  role: 'plan_item',
  body: null,
  status: null,
  schedule: {},
  overview: null,
  instructions: null,
  notes: null,
  source_url: null,
  fields: {},
  components: [],
  supplies: [],
})

const TYPE_BY_ROLE = new Map(
  DEFAULT_PLAN_ENTRY_TYPES.flatMap((type) => [
    [entryNodeTypeName(type.type), type],
    [entryNodeTypeName(type.type, { isGroup: true }), type],
  ]),
)

export const getPlanEntryType = ({ role }: StoredEntry) =>
  TYPE_BY_ROLE.get(role) ?? DEFAULT_PLAN_ENTRY_TYPES[0]

/**
 * Converts an entry of a plan to an item of a flat list. The response with a plan's entries
 * contains this list, even if it also contains them as a tree.
 */
export function toFlatPlanItem(entry: StoredEntry, shouldIncludeNodeIds: boolean) {
  const { id, uuid, parent_id, kind, role, schedule, fields, components, supplies } = entry
  const [first] = components
  const state = first?.enrichment?.state
  return {
    id,
    ...(shouldIncludeNodeIds && { node_uuid: uuid, parent_node_uuid: parent_id }),
    node_kind: kind,
    title: entry.title,
    weekday: schedule.weekday ?? null,
    item_date: schedule.item_date ?? null,
    item_time: schedule.item_time ?? null,
    overview: entry.overview,
    instructions: entry.instructions,
    notes: entry.notes ?? fields['notes'] ?? entry.body,
    source_url: entry.source_url,
    attributes_json: { recipes: components, role, entry_type: getPlanEntryType(entry)?.type },
    supplies: supplies.map(({ uuid: supply_uuid, component_id, ...supply }) => ({
      ...supply,
      supply_uuid,
      merge_group: component_id,
    })),
    enrichment_state: { ready: 'ready_to_fetch', failed: 'failed' }[state ?? ''] ?? 'none',
    last_enrichment_error: first?.enrichment?.last_error ?? null,
    component_enrichment_states: Object.fromEntries(
      components.flatMap((it) => (it.enrichment ? [[it.id, it.enrichment]] : [])),
    ),
  }
}

/** Converts an entry of a plan and its descendants to a node of the tree in the response. */
export function toPlanTreeNode(entry: StoredEntry, allEntries: readonly StoredEntry[]): object {
  const type = getPlanEntryType(entry)
  return {
    id: entry.uuid,
    kind: entry.kind,
    parent_id: entry.parent_id,
    position: entry.position,
    title: entry.title,
    body: entry.body,
    entry_type: type?.type,
    entry_type_label: type?.label,
    role: entry.role,
    status: entry.status,
    schedule: entry.schedule,
    fields: entry.fields,
    capabilities: {
      checkable: entry.kind !== 'section' && type?.checkable,
      components: type?.components,
      shopping_transferable: entry.supplies.length > 0,
      attachable: true,
      default_child_type: type?.type === 'log' ? 'log_entry' : type?.type,
    },
    components: entry.components,
    supplies: entry.supplies.map(({ uuid, ...supply }) => ({ ...supply, id: uuid })),
    projected_item_id: entry.id,
    children: getChildEntries(entry.uuid, allEntries).map((child) =>
      toPlanTreeNode(child, allEntries),
    ),
  }
}

export const getChildEntries = (
  parent: string | null,
  all: readonly StoredEntry[],
): StoredEntry[] =>
  all
    .filter(({ parent_id }) => parent_id === parent)
    .toSorted((a, b) => a.position.localeCompare(b.position))

/** Returns an entry of a plan and all its descendants. */
export const getEntryWithDescendants = (
  entry: StoredEntry,
  all: readonly StoredEntry[],
): StoredEntry[] => [
  entry,
  ...getChildEntries(entry.uuid, all).flatMap((child) => getEntryWithDescendants(child, all)),
]

/**
 * Returns the text of all entries of a plan in Markdown, or only that of the `entriesToInclude`
 * ones.
 */
export const getPlanText = (
  allEntries: readonly StoredEntry[],
  entriesToInclude = getChildEntries(null, allEntries),
): string =>
  entriesToInclude
    .flatMap((entry) => getEntryWithDescendants(entry, allEntries))
    .flatMap(({ kind, title, schedule, body, overview, instructions, notes }) => {
      const when = [schedule.item_date, schedule.item_time].filter(Boolean).join(' ')
      return [
        kind === 'section' ? `\n## ${title}` : `- ${[title, when].filter(Boolean).join(', ')}`,
        ...[body, overview, instructions, notes].flatMap((text) => text || []),
      ]
    })
    .join('\n')
    .trim()
