import type { Checks } from '../../../kit/data/index.ts'
import { normalizeNumberText } from '../../../lib/numbers.ts'
import { toObjectOrEmpty, toArrayOrEmpty } from '../../../lib/read.ts'
import {
  convertLocalTimeToUtc,
  formatDateTime,
  formatLocalIsoDateTime,
  parseTimeFromService,
} from '../../../lib/time.ts'
import { componentKindOfItem, isTextEntryType } from '../kinds.ts'
import { findPlanNode, sortItemsByIdOrder, parseNonNegativeNumber } from '../nodes.ts'
import type { LogMode, LogReading, PlanComponent, PlanItem, PlanNode } from '../records.ts'
import type { EntryInput } from '../writes/requestBuilders.ts'

/** The entry of a plan that is open in the editor. */
export interface OpenedEntry {
  /** The saved entry, or null for a new one. */
  item: PlanItem | null
  /** Id of the section or entry that contains this entry. Empty at the top level. */
  parentId: string
  /** Type of the entry, such as note or log. The panel's title displays it. */
  type: string
  /** Whether the editor starts with an empty component, such as a new recipe. */
  addsComponent?: boolean
}

/** Values in the form for editing an entry of a plan. */
export interface EntryDraft {
  title: string
  notes: string
  type: string
  /** Id of the section or entry that contains this entry. Empty at the top level. */
  parentId: string
  weekday: string
  item_date: string
  item_time: string
  components: ComponentEdits
  log_mode: LogMode
  log_value: string
  log_unit: string
  log_at: string
}

export const NO_EDITS: ComponentEdits = { changes: {}, added: [], order: [], removed: [] }

const BLANK_ENTRY: EntryDraft = {
  title: '',
  notes: '',
  type: 'generic',
  parentId: '',
  weekday: '',
  item_date: '',
  item_time: '',
  components: NO_EDITS,
  log_mode: 'measurement',
  log_value: '',
  log_unit: '',
  log_at: '',
}

/**
 * Returns the initial values of the form for a new entry. If it's a log entry, its title is the
 * current time.
 */
export function getNewEntryDraft(
  { parentId, type }: OpenedEntry,
  tree: readonly PlanNode[],
  now: Date,
) {
  const isLogEntry = findPlanNode(tree, parentId)?.entry_type === 'log'
  return {
    ...BLANK_ENTRY,
    title: isLogEntry ? formatDateTime(now) : '',
    type,
    parentId,
    log_at: formatLocalIsoDateTime(now),
  }
}

/** Returns the saved values of an entry as initial values of the editor's form. */
export function getEntryDraft(item: PlanItem, node: PlanNode | null, now: Date): EntryDraft {
  const { log } = node ?? {}
  return {
    ...BLANK_ENTRY,
    title: item.title,
    notes: getEntryNotes(item, node),
    type: getEntryType(item, node),
    parentId: node ? (node.parent_id ?? '') : item.parent_node_uuid,
    weekday: item.weekday,
    item_date: item.item_date,
    item_time: item.item_time,
    log_mode: log?.mode ?? 'measurement',
    log_value: log?.value ?? '',
    log_unit: log?.unit ?? '',
    log_at: log?.recorded_at ? toLocalDateTimeInput(log.recorded_at) : formatLocalIsoDateTime(now),
  }
}

/** Converts the values of the form into what is saved. */
export const toEntryInput = (
  values: EntryDraft,
  { components, ...entry }: Pick<EntryInput, 'item' | 'type' | 'components'>,
): EntryInput => ({
  ...entry,
  parentId: values.parentId || null,
  title: values.title.trim(),
  weekday: values.weekday,
  item_date: values.item_date,
  item_time: values.item_time,
  notes: values.notes,
  components: components
    .map((component) => ({
      ...component,
      title: component.title.trim(),
      url: component.url.trim(),
    }))
    .filter(({ title }) => title),
  log: values.type === 'log_entry' ? toLogReading(values) : null,
})

const toLogReading = ({ log_mode, log_value, log_unit, log_at }: EntryDraft): LogReading => ({
  mode: log_mode,
  // Measurements can be any text, so save them exactly as they were typed.
  value: log_mode === 'measurement' ? log_value : (normalizeNumberText(log_value) ?? log_value),
  unit: log_unit,
  recorded_at: convertLocalTimeToUtc(log_at) ?? '',
})

export const getEntryType = (item: PlanItem, node: PlanNode | null): string =>
  node?.entry_type || item.entry_type || (item.node_kind === 'note' ? 'note' : 'generic')

/** Formats a time for a `datetime-local` field. Returns an empty string if it's invalid. */
function toLocalDateTimeInput(text: string): string {
  const date = parseTimeFromService(text)
  return date ? formatLocalIsoDateTime(date) : ''
}

const isTextEntry = (item: PlanItem, node: PlanNode | null) =>
  item.node_kind === 'note' || isTextEntryType(getEntryType(item, node))

const getEntryNotes = (item: PlanItem, node: PlanNode | null) =>
  isTextEntry(item, node) ? node?.body || item.notes || item.overview : item.notes

/**
 * Validation rules for the form of an entry. In a log, amounts to add or subtract must be numbers,
 * while measurements can be any text.
 */
export const ENTRY_CHECKS: Checks<EntryDraft> = {
  title: 'Item title is required',
  log_at: (at, { type }) =>
    type === 'log_entry' &&
    parseTimeFromService(at, { ifNoZone: 'local' }) === null &&
    'Enter a valid date and time.',
  log_value: (value, { type, log_mode }) =>
    type === 'log_entry' &&
    log_mode !== 'measurement' &&
    parseNonNegativeNumber(value) === null &&
    'Add or subtract needs a number of zero or more.',
}

/**
 * Unsaved changes to the components of an entry, such as its recipes. They are stored separately
 * from the saved components, so that a component that is added elsewhere appears immediately.
 */
export interface ComponentEdits {
  changes: Record<string, Partial<PlanComponent>>
  /**
   * Components that were added in the editor. They stay in this list even after they were saved, if
   * the user was still typing.
   */
  added: PlanComponent[]
  /**
   * Ids of the components in the order that the user has chosen. Empty if the saved order wasn't
   * changed.
   */
  order: string[]
  /**
   * IDs of the components that the user has removed. If an entry has no components, its own text is
   * displayed as one, so its ID can be in this list, too.
   */
  removed: string[]
}

/** Returns the components of an entry with the unsaved changes. */
export const applyComponentEdits = (
  storedComponents: readonly PlanComponent[],
  { changes, added, order, removed }: ComponentEdits,
): PlanComponent[] =>
  sortItemsByIdOrder(
    [
      ...storedComponents,
      ...added.filter(({ id }) => !storedComponents.some((other) => other.id === id)),
    ]
      .filter(({ id }) => !removed.includes(id))
      .map((component) => ({ ...component, ...changes[component.id] })),
    order,
  )

/**
 * Returns the components of an entry. If none of them has a text, the first one displays the
 * entry's own description, except in notes and logs.
 */
export function getEntryComponents(item: PlanItem, node: PlanNode | null): PlanComponent[] {
  const storedComponents = item.components.map((component, index) => ({
    ...component,
    id: component.id || `r${item.id}-${index}`,
  }))
  if (item.node_kind === 'note') return filterRedundantPlanResources(item, storedComponents)
  const ownTexts = {
    overview: item.overview.trim(),
    instructions: item.instructions.trim(),
    url: item.source_url.trim(),
  }
  const hasOwnText = Object.values(ownTexts).some(Boolean)
  if (isTextEntry(item, node) || !hasOwnText) return storedComponents
  const [firstComponent, ...otherComponents] = storedComponents
  if (!firstComponent)
    return [
      {
        ...createBlankPlanComponent(componentKindOfItem(item)),
        id: `r${item.id}`,
        title: item.title,
        ...ownTexts,
      },
    ]
  const hasComponentText = storedComponents.some(({ overview, instructions }) =>
    (overview + instructions).trim(),
  )
  if (hasComponentText) return storedComponents
  return [
    {
      ...firstComponent,
      overview: firstComponent.overview || ownTexts.overview,
      instructions: firstComponent.instructions || ownTexts.instructions,
      url: firstComponent.url || ownTexts.url,
    },
    ...otherComponents,
  ]
}

export const createBlankPlanComponent = (type = ''): PlanComponent => ({
  id: newComponentLocalId(),
  type,
  title: '',
  url: '',
  notes: '',
  overview: '',
  instructions: '',
  is_placeholder: false,
  fields: {},
  enrichment: null,
})

const newComponentLocalId = () => `r${Math.random().toString(36).slice(2, 9)}`

/**
 * The fields that a component of a note can have if it only repeats the note. Stored components can
 * also have fields that `PlanComponent` doesn't list, such as `resources`. A component with any
 * other field is kept, because it may contain data of its own.
 */
const PLAIN_FIELDS = new Set(Object.keys(createBlankPlanComponent()).concat('resources'))

/** Removes components of a note that only repeat the note's title and text. */
function filterRedundantPlanResources(
  item: PlanItem,
  components: readonly PlanComponent[],
): PlanComponent[] {
  const itemNotesOrOverview = (item.notes || item.overview).trim()
  const isDuplicateOfItemNotes = (component: PlanComponent) => {
    const { id, title, overview, url, instructions, notes, is_placeholder } = component
    const { fields, enrichment } = component
    const repeatsNote =
      itemNotesOrOverview !== '' && title === item.title && overview.trim() === itemNotesOrOverview
    const hasOtherText = Boolean(url || instructions || notes)
    const hasOtherFields =
      Object.keys(fields).length > 0 ||
      !Object.keys(component).every((key) => PLAIN_FIELDS.has(key))
    const hasResources = toArrayOrEmpty(toObjectOrEmpty(component)['resources']).length > 0
    const hasSupplies = item.supplies.some(({ component_id }) => component_id === id)
    const isEnriched = Boolean(enrichment?.state) && enrichment?.state !== 'not_applicable'
    const hasOwnData =
      hasOtherText || hasOtherFields || hasResources || hasSupplies || isEnriched || is_placeholder
    return repeatsNote && !hasOwnData
  }
  return components.filter((component) => !isDuplicateOfItemNotes(component))
}
