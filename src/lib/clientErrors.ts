import { createHttpClient } from './http.ts'
import { csrfToken } from './session.ts'

/** Where an error in the browser was caught. */
export type ErrorSource = 'window.onerror' | 'unhandledrejection' | 'react_error_boundary'

const MAX_TEXT_LENGTH = 2000
/**
 * Maximum number of error reports per minute. An error in every animation frame would otherwise
 * flood the service.
 */
const MAX_REPORTS = 10
const REPORT_WINDOW_MS = 60_000

/** Reports an error on the user's device to the service. Never throws or notifies the user. */
export const reportClientError = createErrorReporter()

export function createErrorReporter() {
  const request = createHttpClient({ fallbackMessage: 'The error could not be reported.' })
  let recentReportTimes: number[] = []

  return function report(source: ErrorSource, error: unknown, extra: object = {}): void {
    try {
      console.error(`[QV_CRASH] ${source}:`, error)
      const now = Date.now()
      recentReportTimes = recentReportTimes.filter((time) => now - time < REPORT_WINDOW_MS)
      if (recentReportTimes.length >= MAX_REPORTS) return
      recentReportTimes.push(now)
      const json = redactAndShortenTexts({ ...buildErrorReport(source, error, now), ...extra })
      request('/api/client-error', { method: 'POST', json, read: 'response' }).catch(() => {})
    } catch {
      // Ignore the error if the report itself fails, because it can't be reported either.
    }
  }
}

/** Reports uncaught errors until the returned function is called. */
export function startReportingUncaughtErrors(): () => void {
  const controller = new AbortController()
  const { signal } = controller
  window.addEventListener('error', reportUncaughtError, { signal })
  window.addEventListener(
    'unhandledrejection',
    ({ reason }) => reportClientError('unhandledrejection', reason),
    { signal },
  )
  return () => controller.abort()
}

export const getFirstLines = (text: unknown, count: number): string =>
  typeof text === 'string' ? text.split('\n').slice(0, count).join('\n') : ''

function reportUncaughtError(event: ErrorEvent): void {
  const { filename, lineno, colno } = event
  const error: unknown = event.error
  const message = event.message || getErrorTextField(error, 'message')
  if (message.includes('ResizeObserver loop')) {
    // Don't report this error of `ResizeObserver`: an element was resized twice in one frame, which
    // is harmless.
    event.preventDefault()
    event.stopImmediatePropagation()
    return
  }
  reportClientError('window.onerror', error ?? message, { filename, lineno, colno })
}

const buildErrorReport = (source: ErrorSource, error: unknown, time: number) => ({
  source,
  message: getErrorTextField(error, 'message') || String(error),
  stack: getFirstLines(getErrorTextField(error, 'stack'), 8),
  url: window.location.href,
  ua: navigator.userAgent,
  ts: new Date(time).toISOString(),
})

const redactAndShortenTexts = (report: object) =>
  Object.fromEntries(
    Object.entries(report).map(([name, value]: [string, unknown]) => [
      name,
      typeof value === 'string' ? redactSecrets(value).slice(0, MAX_TEXT_LENGTH) : value,
    ]),
  )

function getErrorTextField(error: unknown, field: 'message' | 'stack'): string {
  const errorFieldValue = (error as Partial<Error> | null | undefined)?.[field]
  return typeof errorFieldValue === 'string' ? errorFieldValue : ''
}

const NAMED_SECRET =
  /((?:token|secret|password|api[_-]?key|authorization|signature|[?&]code)["']?\s*[=:]\s*["']?)[^\s"'&,;#]+/gi
const BEARER = /(\bBearer\s+)[^\s"',;]+/gi

/**
 * Removes tokens and passwords from a text before it is reported. URLs and error messages can
 * contain them.
 */
function redactSecrets(text: string): string {
  const token = csrfToken()
  return (token ? text.replaceAll(token, '…') : text)
    .replace(BEARER, '$1…')
    .replace(NAMED_SECRET, '$1…')
}
