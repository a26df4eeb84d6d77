/*
 * Defines the fields, choices and defaults of a bug report and sends it to the service. The texts
 * are trimmed, and details about the page, browser and window are read at the moment of sending,
 * not when the form opens.
 */
import type { SelectOption } from '../../../kit/ui/index.ts'
import { createHttpClient, getDefaultErrorMessageOptions } from '../../../lib/http.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'

export interface BugReport {
  title: string
  description: string
  steps: string
  severity: Severity
  category: Category
}

export type Severity = 'low' | 'medium' | 'high' | 'critical'
export type Category = 'ui' | 'chat' | 'integration' | 'performance' | 'other'

/**
 * Initial form values. Severity and category are preset, so only the texts can be missing.
 */
export const NEW_REPORT: BugReport = {
  title: '',
  description: '',
  steps: '',
  severity: 'medium',
  category: 'other',
}

export const SEVERITIES: readonly SelectOption<Severity>[] = [
  { value: 'low', label: 'Low - Minor issue' },
  { value: 'medium', label: 'Medium - Annoying but usable' },
  { value: 'high', label: 'High - Major feature broken' },
  { value: 'critical', label: "Critical - Can't use Quorvin" },
]

export const CATEGORIES: readonly SelectOption<Category>[] = [
  { value: 'ui', label: 'UI / Visual' },
  { value: 'chat', label: 'Chat / AI Response' },
  { value: 'integration', label: 'Integration (Calendar, Jira, etc)' },
  { value: 'performance', label: 'Performance / Speed' },
  { value: 'other', label: 'Other' },
]

/** Context that is added to every bug report. */
export interface ReportContext {
  /**
   * Null if the report is written before the conversation exists.
   */
  threadId: number | null
  model: string
}

const request = createHttpClient({
  errorMessageSources: [],
  ...getDefaultErrorMessageOptions('Failed to submit bug report. Please try again.'),
  logPrefix: 'Bug report submission failed:',
})
const idempotentRequest = createIdempotentClient(request)

/**
 * Steps that are empty or only spaces are sent as null. The device is derived from the browser's
 * user agent: one that contains "Android" gives "Mobile", one without any of the four words gives
 * "Desktop".
 */
export function submitBugReport(report: BugReport, { threadId, model }: ReportContext) {
  return idempotentRequest.create('/api/bug-reports', {
    json: {
      title: report.title.trim(),
      description: report.description.trim(),
      steps_to_reproduce: report.steps.trim() || null,
      severity: report.severity,
      category: report.category,
      thread_id: threadId,
      current_model: model,
      page_url: window.location.href,
      browser: navigator.userAgent,
      device: /Mobile|Android|iPhone|iPad/.test(navigator.userAgent) ? 'Mobile' : 'Desktop',
      screen_size: formatWindowSize(),
    },
  })
}

/**
 * Size of the page's viewport in CSS pixels, such as "1280x720", not of the whole screen. The form
 * and the request both use it.
 */
export const formatWindowSize = () => `${window.innerWidth}x${window.innerHeight}`
