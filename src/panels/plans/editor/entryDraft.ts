import type { Checks } from '../../../kit/data/index.ts'
import { normalizeNumberText } from '../../../lib/numbers.ts'
import {
  convertLocalTimeToUtc,
  formatDateTime,
  formatLocalIsoDateTime,
  parseTimeFromService,
} from '../../../lib/time.ts'
import { getEntryType, isTextEntry } from '../kinds.ts'
import { parseNonNegativeNumber } from '../logs.ts'
import { findPlanNode } from '../nodes.ts'
import type { PlanComponent } from '../componentRecords.ts'
import type { PlanItem } from '../entryRecords.ts'
import type { LogMode, LogReading, PlanNode } from '../treeRecords.ts'
import type { EntryInput } from '../changes/requestBuilders.ts'
import { applyComponentEdits, NO_EDITS, type ComponentEdits } from './componentEdits.ts'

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
  /** Unsaved changes to the entry's components. The components themselves aren't in the form. */
  componentEdits: ComponentEdits
  log_mode: LogMode
  log_value: string
  log_unit: string
  log_at: string
}

const BLANK_ENTRY: EntryDraft = {
  title: '',
  notes: '',
  type: 'generic',
  parentId: '',
  weekday: '',
  item_date: '',
  item_time: '',
  componentEdits: NO_EDITS,
  log_mode: 'measurement',
  log_value: '',
  log_unit: '',
  log_at: '',
}

/**
 * Returns the values of a saved entry for the form. `item` is the entry in the plan's flat list, and
 * `node` the same entry in the plan's tree. It's null in legacy plans, which only have the list. Log
 * entries without a time get the `defaultLogTime`.
 */
export function getEntryDraft(
  item: PlanItem,
  node: PlanNode | null,
  defaultLogTime = new Date(),
): EntryDraft {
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
    log_at: log?.recorded_at
      ? toLocalDateTimeInput(log.recorded_at)
      : formatLocalIsoDateTime(defaultLogTime),
  }
}

/**
 * The text of a note or log is the `body` of its node. Legacy plans have no nodes, so their items
 * contain the text, either as `notes` or as `overview`.
 */
const getEntryNotes = (item: PlanItem, node: PlanNode | null) =>
  isTextEntry(item, node) ? node?.body || item.notes || item.overview : item.notes

/** Formats a time for a `datetime-local` field. Returns an empty string if it's invalid. */
function toLocalDateTimeInput(text: string): string {
  const date = parseTimeFromService(text)
  return date ? formatLocalIsoDateTime(date) : ''
}

/**
 * Returns the initial values of the form for a new entry. If it's added to a log, its title is the
 * current time.
 */
export function getNewEntryDraft(
  { parentId, type }: OpenedEntry,
  tree: readonly PlanNode[],
  now: Date,
) {
  const isInLog = findPlanNode(tree, parentId)?.entry_type === 'log'
  return {
    ...BLANK_ENTRY,
    title: isInLog ? formatDateTime(now) : '',
    type,
    parentId,
    log_at: formatLocalIsoDateTime(now),
  }
}

/**
 * `entryType` is the type that is selected in the form, with what its entries can contain. It's the
 * generic type if the plan doesn't have the selected one.
 */
interface SavedEntryData extends Pick<EntryInput, 'item' | 'entryType'> {
  /** The components of the entry, without the unsaved changes in the form. */
  storedComponents: readonly PlanComponent[]
}

/** Converts the values of the form into what is saved. */
export const toEntryInput = (
  values: EntryDraft,
  { item, entryType, storedComponents }: SavedEntryData,
): EntryInput => ({
  item,
  entryType,
  parentId: values.parentId || null,
  title: values.title.trim(),
  weekday: values.weekday,
  item_date: values.item_date,
  item_time: values.item_time,
  notes: values.notes,
  components: applyComponentEdits(storedComponents, values.componentEdits)
    .map((component) => ({
      ...component,
      title: component.title.trim(),
      url: component.url.trim(),
    }))
    .filter(({ title }) => title),
  log: entryType.type === 'log_entry' ? toLogReading(values) : null,
})

const toLogReading = ({ log_mode, log_value, log_unit, log_at }: EntryDraft): LogReading => ({
  mode: log_mode,
  // Measurements can be any text, so save them exactly as they were typed.
  value: log_mode === 'measurement' ? log_value : (normalizeNumberText(log_value) ?? log_value),
  unit: log_unit,
  recorded_at: convertLocalTimeToUtc(log_at) ?? '',
})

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
