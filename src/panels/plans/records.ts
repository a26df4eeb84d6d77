import {
  dateWithoutTime,
  flag,
  id,
  number,
  object,
  optional,
  text,
  textId,
  withDefault,
  type Read,
} from '../../lib/read.ts'
import { readLinkedGroups } from './linkedRecords.ts'

const PLAN_FIELDS = {
  id,
  name: text,
  plan_type: text,
  status: text,
  /**
   * How the entries of the plan are stored:
   *
   * - "canonical_v2": as a tree of nested entries.
   * - "canonical_v1": as a tree in an older format, which can't be edited.
   * - "legacy": as a flat list.
   * - "source_only": the plan is only a text, which hasn't been converted into entries yet.
   */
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
  linked_counts: readLinkedGroups(number),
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
