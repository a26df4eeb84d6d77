import {
  flag,
  id,
  list,
  object,
  oneOf,
  optional,
  text,
  textId,
  toObjectOrEmpty,
  withDefault,
  type Read,
} from '../../lib/read.ts'
import { readPlanComponent, readPlanSupply } from './componentRecords.ts'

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
    /** Whether the entry has a checkbox. */
    checkable: flag,
    /** Whether components can be added to the entry. */
    components: flag,
    /** Whether the supplies can be sent to the shopping list. */
    shopping_transferable: flag,
    /** Whether files and links can be attached. */
    attachable: withDefault(flag, true),
    /** Type of new entries that are added inside this one. */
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
  const { schedule, fields } = node
  return {
    ...node,
    weekday: schedule.weekday,
    item_date: schedule.item_date || schedule.date,
    item_time: schedule.item_time || schedule.time,
    log: optional(readLogReading)(fields['log']),
  }
}

/** An entry or section in the tree of a plan. */
export interface PlanNode extends Read<typeof readNodeWithoutChildren> {
  /** The entries and sections that are nested inside this one. */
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
export const readPlanProductView = object({
  structure_mode: text,
  state: text,
  editable: optional(flag),
  message: text,
  source_text: text,
  entry_types: list(readEntryType),
  tree: list(readPlanNode),
})
export type PlanProductView = Read<typeof readPlanProductView>
