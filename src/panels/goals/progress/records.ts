import {
  flag,
  list,
  number,
  object,
  optional,
  text,
  withDefault,
  type Read,
} from '../../../lib/read.ts'
import { parseTimeFromService } from '../../../lib/time.ts'

/**
 * Reads a time as milliseconds instead of a `Date`. Two equal `Date` objects count as different, so
 * an identical response would cause a re-render.
 */
export const parseTimeToMs = (value: unknown): number | null =>
  parseTimeFromService(value)?.getTime() ?? null

// The progress of a goal consists of records. Those with a measured value are also called readings.
// Charts show the readings as points, in one series for each unit.

const readStoredPoint = object({
  at: parseTimeToMs,
  value: optional(number),
  extracted: flag,
  /**
   * Where the time of the measured value comes from: "entry" if the value has no time of its own,
   * so that the time of its log entry is used.
   */
  time_source: text,
  interval_minutes: optional(number),
})

/**
 * Reads a point of a chart. Drops points without a time or a value, because the chart
 * can't display them.
 */
function readProgressPoint(value: unknown) {
  const point = readStoredPoint(value)
  return point.at === null || point.value === null
    ? undefined
    : { ...point, at: point.at, value: point.value }
}
export type ProgressPoint = Read<typeof readProgressPoint>

/** The readings with the same name and unit. */
const readProgressSeries = object({
  name: text,
  unit: text,
  count: number,
  points: list(readProgressPoint),
  target: optional(number),
  first: object({ value: text }),
  latest: object({ value: text }),
  percent: optional(number),
  baseline: text,
  baseline_label: text,
  change: optional(number),
  sampled: flag,
})
export type ProgressSeries = Read<typeof readProgressSeries>

const PROGRESS_FIELDS = {
  series: list(readProgressSeries),
  record_count: number,
  /** Number of readings. If it's null, use the `count` of the first series. */
  reading_count: optional(number),
  available: withDefault(flag, true),
}
export const readProgress = object(PROGRESS_FIELDS)
export type GoalProgress = Read<typeof readProgress>

const readProgressRecord = object({
  id: text,
  value: text,
  title: text,
  action: text,
  unit: text,
  recorded_at: parseTimeToMs,
  date_label: text,
  reversed: flag,
  note: text,
})

const readStoredHistory = object({
  ...PROGRESS_FIELDS,
  source: text,
  coverage: text,
  interpretation: text,
  records: list(readProgressRecord),
  next_offset: optional(number),
  source_hash: text,
  record_coverage: list(object({ id: text, reason: text })),
})

/** Reads a page of all records of a goal's progress, with a chart of its readings. */
export function readProgressHistory(value: unknown) {
  const history = readStoredHistory(value)
  const reasons = new Map(history.record_coverage.map((it) => [it.id, it.reason]))
  return {
    ...history,
    records: history.records.map((record) => ({
      ...record,
      /** Explains why the record is or isn't displayed in the chart. */
      reason: reasons.get(record.id) ?? '',
    })),
  }
}
export type ProgressHistory = Read<typeof readProgressHistory>
export type ProgressRecord = ProgressHistory['records'][number]
