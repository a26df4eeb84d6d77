import { parseServiceTime } from '../../lib/time.ts'
import { fieldsOf, recordsOf, textOf, type Fields } from '../../lib/read.ts'

export type GoalStatus = 'active' | 'paused' | 'completed' | 'archived' | 'deleted'
export type Tracking = 'none' | 'number' | 'text'
export type SupportMode = 'asked' | 'briefings' | 'scheduled'

export interface Goal {
  id: number
  revision: number
  title: string
  outcome: string
  status: GoalStatus
  target_date: string
  /** Older goals don't say; their unit tells. */
  tracking: Tracking
  text_target: string
  /** Empty is an entry too; null is none. */
  text_current: string | null
  metric_unit: string
  metric_start: number | null
  metric_target: number | null
  metric_current: number | null
  outcome_percent: number | null
  can_undo: boolean
  steps: GoalStep[]
  history: GoalHistoryEntry[]
  outputs: GoalOutput[]
  creates: { plan: boolean; daily_task: boolean }
  source: GoalProgressSource | null
  progress: GoalProgress
  support: GoalSupport
}

export interface GoalStep {
  id: number
  title: string
  completed: boolean
  /** Then the task of the day says whether it is done. */
  isLinked: boolean
}

export interface GoalHistoryEntry {
  note: string
  action: string
  metric_value: number | null
  metric_unit: string
  at: number | null
}

/** Work that serves a goal, or a tool that is to help with it. */
export interface GoalOutput {
  id: number
  kind: string
  title: string
  relationship: string
  status: string
  available: boolean
  context: string
  error_message: string
  resource_id: number | null
}

/** The log of a plan that supplies the readings. */
export interface GoalProgressSource {
  plan_id: number
  plan_title: string
  log_title: string
  available: boolean
  can_add: boolean
  latest: LogEntry | null
  entries: LogEntry[]
  omitted: number
}

export interface LogEntry {
  id: string
  value: string
  title: string
  unit: string
  body: string
  at: number | null
  mode: string
}

export interface GoalSupport {
  mode: SupportMode
  help: string[]
  next_check_at: string
  every_days: number
  quiet_start: number
  quiet_end: number
  bell: boolean
  email: boolean
}

export interface GoalProgress {
  series: ProgressSeries[]
  record_count: number
  reading_count: number
  available: boolean
}

export interface ProgressSeries {
  name: string
  unit: string
  count: number
  points: ProgressPoint[]
  target: number | null
  first: string
  latest: string
  percent: number | null
  baseline: string
  baseline_label: string
  change: number | null
  sampled: boolean
}

export interface ProgressPoint {
  at: number
  value: number
  extracted: boolean
  /** The entry's time stands in for the reading's own. */
  isEntryTime: boolean
  interval_minutes: number | null
}

export interface GoalHistory extends GoalProgress {
  source: string
  coverage: string
  interpretation: string
  records: ProgressRecord[]
  next_offset: number | null
  source_hash: string
}

export interface ProgressRecord {
  id: string
  words: string
  unit: string
  at: number | null
  date_label: string
  reversed: boolean
  note: string
  /** Why it is in the chart, or isn't. */
  reason: string
}

/** Whatever is missing or strange in an answer becomes an empty value here, and nowhere else. */
export const number = (value: unknown): number | null =>
  textOf(value).trim() === '' || !Number.isFinite(Number(value)) ? null : Number(value)
/** As a number, so that an answer that says the same draws nothing. */
const timeOf = (value: unknown): number | null => parseServiceTime(value)?.getTime() ?? null

export function readGoal(value: unknown): Goal {
  const goal = fieldsOf(value)
  const unit = textOf(goal['metric_unit'])
  const creates = fieldsOf(goal['creation_available'])
  return {
    id: number(goal['id']) ?? 0,
    revision: number(goal['revision']) ?? 0,
    title: textOf(goal['title']),
    outcome: textOf(goal['outcome']),
    status: (textOf(goal['status']) || 'active') as GoalStatus,
    target_date: textOf(goal['target_date']).slice(0, 10),
    tracking: (textOf(goal['tracking_type']) || (unit ? 'number' : 'none')) as Tracking,
    text_target: textOf(goal['text_target']),
    text_current: typeof goal['text_current'] === 'string' ? goal['text_current'] : null,
    metric_unit: unit,
    metric_start: number(goal['metric_start']),
    metric_target: number(goal['metric_target']),
    metric_current: number(goal['metric_current']),
    outcome_percent: number(goal['outcome_percent']),
    can_undo: Boolean(goal['can_undo']),
    steps: recordsOf(goal['steps']).map((step) => ({
      id: number(step['id']) ?? 0,
      title: textOf(step['title']),
      completed: Boolean(step['completed']),
      isLinked: Boolean(step['linked_task']),
    })),
    history: recordsOf(goal['history']).map((entry) => ({
      note: textOf(entry['note']),
      action: textOf(entry['action']),
      metric_value: number(entry['metric_value']),
      metric_unit: textOf(entry['metric_unit']),
      at: timeOf(entry['recorded_at']) ?? timeOf(entry['created_at']),
    })),
    outputs: recordsOf(goal['outputs']).map((output) => ({
      id: number(output['id']) ?? 0,
      kind: textOf(output['kind']),
      title: textOf(output['title']),
      relationship: textOf(output['relationship']),
      status: textOf(output['status']),
      available: Boolean(output['available']),
      context: textOf(output['context']),
      error_message: textOf(output['error_message']),
      resource_id: number(output['resource_id']),
    })),
    creates: { plan: Boolean(creates['plan']), daily_task: Boolean(creates['daily_task']) },
    source: goal['progress_source'] ? readSource(fieldsOf(goal['progress_source'])) : null,
    progress: readProgress(fieldsOf(goal['progress_graphics'])),
    support: {
      mode: (textOf(goal['support_mode']) || 'asked') as SupportMode,
      help: readHelp(goal['support_help_json']),
      next_check_at: textOf(goal['next_check_at']),
      every_days: number(goal['check_every_days']) ?? 7,
      quiet_start: number(goal['quiet_start']) ?? 22,
      quiet_end: number(goal['quiet_end']) ?? 8,
      bell: Boolean(goal['check_bell']),
      email: Boolean(goal['check_email']),
    },
  }
}

function readHelp(stored: unknown): string[] {
  try {
    const kinds: unknown = JSON.parse(textOf(stored))
    if (Array.isArray(kinds)) return kinds.map(textOf)
  } catch {
    // What can't be read is as if nobody had chosen.
  }
  return ['check_in']
}

const readSource = (source: Fields): GoalProgressSource => ({
  plan_id: number(source['plan_id']) ?? 0,
  plan_title: textOf(source['plan_title']),
  log_title: textOf(source['log_title']),
  available: Boolean(source['available']),
  can_add: Boolean(source['can_add']),
  latest: source['latest'] ? readLogEntry(fieldsOf(source['latest'])) : null,
  entries: recordsOf(source['entries']).map(readLogEntry),
  omitted: number(source['omitted_entry_details']) ?? 0,
})

const readLogEntry = (entry: Fields): LogEntry => ({
  id: textOf(entry['id']),
  value: textOf(entry['value']),
  title: textOf(entry['title']),
  unit: textOf(entry['unit']),
  body: textOf(entry['body']),
  at: timeOf(entry['recorded_at']),
  mode: textOf(entry['mode']),
})

export function readProgress(progress: Fields): GoalProgress {
  const series = recordsOf(progress['series']).map(readSeries)
  return {
    series,
    record_count: number(progress['record_count']) ?? 0,
    reading_count: number(progress['reading_count']) ?? series[0]?.count ?? 0,
    available: progress['available'] !== false,
  }
}

const readSeries = (series: Fields): ProgressSeries => ({
  name: textOf(series['name']),
  unit: textOf(series['unit']),
  count: number(series['count']) ?? 0,
  points: recordsOf(series['points']).flatMap((point) => {
    const at = timeOf(point['at'])
    const value = number(point['value'])
    if (at === null || value === null) return []
    return {
      at,
      value,
      extracted: Boolean(point['extracted']),
      isEntryTime: point['time_source'] === 'entry',
      interval_minutes: number(point['interval_minutes']),
    }
  }),
  target: number(series['target']),
  first: textOf(fieldsOf(series['first'])['value']),
  latest: textOf(fieldsOf(series['latest'])['value']),
  percent: number(series['percent']),
  baseline: textOf(series['baseline']),
  baseline_label: textOf(series['baseline_label']),
  change: number(series['change']),
  sampled: Boolean(series['sampled']),
})

export function readHistory(answer: Fields): GoalHistory {
  const reasons = new Map(
    recordsOf(answer['record_coverage']).map(({ id, reason }) => [textOf(id), textOf(reason)]),
  )
  return {
    ...readProgress(answer),
    source: textOf(answer['source']),
    coverage: textOf(answer['coverage']),
    interpretation: textOf(answer['interpretation']),
    records: recordsOf(answer['records']).map((record) => ({
      id: textOf(record['id']),
      words:
        textOf(record['value']) || textOf(record['title']) || inWords(textOf(record['action'])),
      unit: textOf(record['unit']),
      at: timeOf(record['recorded_at']),
      date_label: textOf(record['date_label']),
      reversed: Boolean(record['reversed']),
      note: textOf(record['note']),
      reason: reasons.get(textOf(record['id'])) ?? '',
    })),
    next_offset: number(answer['next_offset']),
    source_hash: textOf(answer['source_hash']),
  }
}

/** "needs_attention" is "needs attention". */
export const inWords = (key: string): string => key.replaceAll('_', ' ')
