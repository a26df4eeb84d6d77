import type { Tone } from '../../kit/ui/index.ts'
import { titleCaseKey } from '../../lib/text.ts'
import type { PlanItem } from './entryRecords.ts'
import type { PlanNode } from './treeRecords.ts'

export const PLAN_TYPE_OPTIONS = [
  { value: 'meal_plan', label: 'Meal Plan' },
  { value: 'meal_log', label: 'Meal Log / Tracking' },
  { value: 'lesson_plan', label: 'Lesson Plan' },
  { value: 'event', label: 'Event' },
  { value: 'trip', label: 'Trip' },
  { value: 'project', label: 'Project' },
  { value: 'training', label: 'Training Program' },
  { value: 'recovery', label: 'Recovery / Healing' },
  { value: 'ritual', label: 'Ritual / Routine' },
  { value: 'budget', label: 'Budget' },
  { value: 'care', label: 'Care Schedule' },
  { value: 'learning', label: 'Learning / Study' },
  { value: 'generic', label: 'Generic' },
]

/** Returns the label of a plan type. For custom types, it's derived from the key. */
export const planTypeLabel = (type: string): string =>
  PLAN_TYPE_OPTIONS.find(({ value }) => value === type)?.label ?? (titleCaseKey(type) || 'Generic')

const PLAN_STATUS_TONES: Record<string, Tone> = {
  draft: 'neutral',
  active: 'success',
  paused: 'warning',
  completed: 'info',
  archived: 'neutral',
}

export const PLAN_STATUS_FILTERS = [...Object.keys(PLAN_STATUS_TONES), 'all'].map((value) => ({
  value,
  label: titleCaseKey(value),
}))

export const getPlanStatusTone = (status: string): Tone => PLAN_STATUS_TONES[status] ?? 'neutral'

export interface PlanEntryType {
  type: string
  label: string
  /** Whether entries of this type have a checkbox. */
  checkable: boolean
  /**
   * Whether users can add supplies to entries of this type. Otherwise, the editor only shows the
   * section for supplies if the entry already has some.
   */
  shopping_fallback: boolean
  /**
   * Whether users can add components, such as recipes, to entries of this type. Otherwise, the editor
   * only shows the section for components if the entry already has some.
   */
  components: boolean
}

const createPlanEntryType = (
  type: string,
  label: string,
  capabilities: Partial<PlanEntryType> = {},
) => ({
  type,
  label,
  checkable: false,
  shopping_fallback: false,
  components: false,
  ...capabilities,
})

export const GENERIC_ENTRY: PlanEntryType = createPlanEntryType('generic', 'Item', {
  shopping_fallback: true,
})

export const DEFAULT_PLAN_ENTRY_TYPES: readonly PlanEntryType[] = [
  GENERIC_ENTRY,
  createPlanEntryType('task', 'Task', { checkable: true }),
  createPlanEntryType('activity', 'Activity', { checkable: true }),
  createPlanEntryType('physical_item', 'Physical item', { shopping_fallback: true }),
  createPlanEntryType('note', 'Note'),
  createPlanEntryType('log', 'Log'),
  createPlanEntryType('log_entry', 'Log entry'),
  createPlanEntryType('meal', 'Meal', { shopping_fallback: true, components: true }),
]

/** Returns whether entries of this type consist of text, which is saved in the `body` field. */
export const isTextEntryType = (type: string): boolean =>
  ['note', 'log', 'log_entry'].includes(type)

/**
 * Returns the type of an entry, such as "task." `node` is the same entry in the plan's tree. It's
 * null in legacy plans, which only have a flat list of items.
 */
export const getEntryType = (item: PlanItem, node: PlanNode | null): string =>
  node?.entry_type || item.entry_type || (item.node_kind === 'note' ? 'note' : 'generic')

export const isTextEntry = (item: PlanItem, node: PlanNode | null): boolean =>
  item.node_kind === 'note' || isTextEntryType(getEntryType(item, node))

/**
 * Returns the name that the service uses for a type of entry in the tree of a plan. If `isGroup` is
 * set, returns the name for a section that contains such entries.
 */
export function entryNodeTypeName(type: string, { isGroup = false } = {}): string {
  const isKnown = type !== 'generic' && DEFAULT_PLAN_ENTRY_TYPES.some((it) => it.type === type)
  if (!isKnown) return isGroup ? 'section' : 'plan_item'
  return isGroup ? `${type}_group` : type
}

export const isCompletedEntryStatus = (status: string | null): boolean =>
  ['completed', 'complete', 'done'].includes(status?.toLowerCase() ?? '')

export const PLAN_WEEKDAYS = [
  'Monday',
  'Tuesday',
  'Wednesday',
  'Thursday',
  'Friday',
  'Saturday',
  'Sunday',
]
