import type { Tone } from '../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../lib/text.ts'
import { formatDate, parseTimeFromService } from '../../lib/time.ts'
import type { TimeEntry, HourBudget } from './time.ts'

interface Badge {
  label: string
  tone: Tone
}

const SOURCE_BADGES: Record<string, Badge> = {
  upwork: { label: 'Upwork', tone: 'success' },
  harvest: { label: 'Harvest', tone: 'high' },
  paymo: { label: 'Paymo', tone: 'neutral' },
  timer: { label: 'Timer', tone: 'info' },
  staff: { label: 'Staff', tone: 'low' },
}

export const getTimeEntrySourceBadge = (source: string): Badge =>
  SOURCE_BADGES[source] ?? { label: 'Manual', tone: 'accent' }

const FLAG_BADGES: Record<string, Badge> = {
  outlier_high: { label: 'Over baseline', tone: 'error' },
  stale_task: { label: 'No activity 48h+', tone: 'warning' },
  rabbit_hole: { label: 'Rabbit hole', tone: 'high' },
}

export const getTimeFlagBadge = (flagType: string): Badge =>
  FLAG_BADGES[flagType] ?? { label: 'Flagged', tone: 'high' }

export function getVarianceBadge(variancePercent: number): Badge {
  if (variancePercent <= -10) return { label: `▼ ${-variancePercent}% faster`, tone: 'success' }
  if (variancePercent < 10) return { label: '≈ on track', tone: 'accent' }
  return { label: `▲ +${variancePercent}% slower`, tone: variancePercent >= 20 ? 'error' : 'high' }
}

/** Returns the width and the tone of a budget's progress bar. The width is at most 100 %. */
export function getBudgetPercentAndTone({ percent_used }: Pick<HourBudget, 'percent_used'>) {
  const percent = Math.min(percent_used, 100)
  const tone: Tone = percent >= 90 ? 'error' : percent >= 75 ? 'warning' : 'accent'
  return { percent, tone }
}

/**
 * Formats the date of a time entry, for example as "Mar 5, 2025". Ignores the time of day, so that
 * every time zone shows the same date.
 */
export const formatWorkDate = (day: string): string => formatDate(day.slice(0, 10)) || '—'

/** Summarizes time entries, for example as "3 hours across 2 workers · 5 entries". */
export function formatTimeEntryTotals(entries: readonly TimeEntry[]): string {
  const hours = entries.reduce((sum, entry) => sum + entry.hours, 0)
  const workers = new Set(entries.map(({ worker_name }) => worker_name)).size
  return `${hours.toFixed(1)} hours across ${formatCountWithNoun(workers, 'worker')} · ${formatCountWithNoun(entries.length, 'entry', 'entries')}`
}

/**
 * Formats the time since a timer was started, for example as "01:05:09". Returns "00:00:00" if the
 * device's clock is behind.
 */
export function formatElapsedTime(started: string, now: number): string {
  const startMs = parseTimeFromService(started)?.getTime() ?? now
  const seconds = Math.max(0, Math.trunc((now - startMs) / 1000))
  return [seconds / 3600, (seconds % 3600) / 60, seconds % 60]
    .map((part) => String(Math.trunc(part)).padStart(2, '0'))
    .join(':')
}
