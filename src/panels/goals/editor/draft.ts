import type { Goal, Tracking } from '../records.ts'
import { CUSTOM_UNIT } from './units.ts'

export interface GoalDraft {
  title: string
  outcome: string
  target_date: string
  tracking_type: Tracking
  text_target: string
  metric_unit: string
  metric_start: number | null
  metric_target: number | null
}

export const toGoalDraft = (goal: Goal | null): GoalDraft => ({
  title: goal?.title ?? '',
  outcome: goal?.outcome ?? '',
  target_date: goal?.target_date ?? '',
  tracking_type: goal?.tracking ?? 'none',
  text_target: goal?.text_target ?? '',
  metric_unit: goal?.metric_unit ?? '',
  metric_start: goal?.metric_start ?? null,
  metric_target: goal?.metric_target ?? null,
})

/**
 * Returns whether the goal can be saved. It requires a name and, if it's tracked with a number, a
 * unit.
 */
export const isGoalDraftComplete = ({ title, tracking_type, metric_unit }: GoalDraft): boolean =>
  title.trim() !== '' &&
  (tracking_type !== 'number' || (metric_unit.trim() !== '' && metric_unit !== CUSTOM_UNIT))

/**
 * Returns the fields of the goal to save. If the goal isn't tracked with a number, its unit, start
 * and target values are cleared.
 */
export const clearUnusedMetricFields = (draft: GoalDraft): GoalDraft =>
  draft.tracking_type === 'number'
    ? draft
    : { ...draft, metric_unit: '', metric_start: null, metric_target: null }
