/*
 * Loads and saves bug reports, and supplies the choices and badge tones for their status and
 * severity. A page of reports and a single report come from the same endpoint through the same
 * reader, so both have the same fields. Changes are posted to a path that contains the report's
 * id. All requests share one client, whose fallback message is about loading a list, so opening
 * and saving pass their own default messages.
 */
import type { Tone } from '../../kit/ui/index.ts'
import { createHttpClient, getDefaultErrorMessageOptions } from '../../lib/http.ts'
import { id, list, optional, number, object, text, type Read } from '../../lib/read.ts'
import { path } from '../../lib/urls.ts'
import { readReview } from './qa/reviews.ts'

const readBug = object({
  id,
  title: text,
  description: text,
  steps_to_reproduce: text,
  category: text,
  severity: text,
  status: text,
  reporter_name: text,
  reporter_email: text,
  created_at: text,
  current_model: text,
  thread_id: optional(id),
  browser: text,
  device: text,
  screen_resolution: text,
  screenshot_url: text,
  admin_notes: text,
  qa_review: optional(readReview),
})

export type BugReport = Read<typeof readBug>

const readBugs = object({
  generated_at: text,
  stats: object({ total: number, new: number, in_progress: number, critical: number }),
  reports: list(readBug),
  pagination: object({ page: number, total_pages: number, total: number }),
})

export type BugReportPage = Read<typeof readBugs>

export const STATUSES = [
  { value: 'new', label: 'New' },
  { value: 'in_progress', label: 'In Progress' },
  { value: 'resolved', label: 'Resolved' },
  { value: 'closed', label: 'Closed' },
  { value: 'wont_fix', label: "Won't Fix" },
]

export const SEVERITIES = [
  { value: 'critical', label: 'Critical' },
  { value: 'high', label: 'High' },
  { value: 'medium', label: 'Medium' },
  { value: 'low', label: 'Low' },
]

export interface BugFilters {
  status: string
  severity: string
}

const request = createHttpClient({
  errorMessageSources: ['error'],
  fallbackMessage: 'Failed to load bug reports',
})

export async function loadBugReportPage(filters: BugFilters, page: number, signal?: AbortSignal) {
  // Only `reports` is renamed, to `items`. The time, the statistics and the pagination are passed
  // on under their own names.
  const { reports: items, ...response } = await request('/api/admin/bug-reports/data', {
    query: { ...filters, page },
    signal,
    read: readBugs,
  })
  const { page: loadedPage, total_pages: pageCount } = response.pagination
  // Compares the page that the server returned, not the requested one. Page 2 of 3 has more, page
  // 3 of 3 doesn't, and neither does page 1 of 0 in an empty list.
  return { ...response, items, hasMore: loadedPage < pageCount }
}

export async function loadBugReport(bugId: number): Promise<BugReport> {
  const { reports } = await request('/api/admin/bug-reports/data', {
    query: { status: 'all', severity: 'all', page: 1, bug_id: bugId },
    read: readBugs,
    ...getDefaultErrorMessageOptions('Unable to open bug report.'),
  })
  // An empty list is a valid response for the reader, so a missing report has to become an error
  // here.
  if (!reports[0]) throw new Error('Bug report not found in the active account.')
  return reports[0]
}

export const saveBugReport = (bugId: number, changes: { status: string; admin_notes: string }) =>
  request(path`/api/admin/bug-reports/${bugId}/update`, {
    method: 'POST',
    json: changes,
    // Only the boolean `true` counts. A body without `success`, or with the text "true", is a
    // failed save.
    isSuccess: (body) => body['success'] === true,
    ...getDefaultErrorMessageOptions('Save failed'),
  })

const SEVERITY_TONES: readonly Tone[] = ['critical', 'high', 'medium', 'low']
/** Each severity has a tone of the same name. */
export const getBugSeverityTone = (severity: string): Tone =>
  SEVERITY_TONES.find((tone) => tone === severity) ?? 'neutral'

/**
 * A status without an entry, such as `closed` or `wont_fix`, gets the neutral tone.
 */
const STATUS_TONES: Record<string, Tone> = {
  new: 'info',
  in_progress: 'accent',
  resolved: 'success',
}
export const getBugStatusTone = (status: string): Tone => STATUS_TONES[status] ?? 'neutral'
