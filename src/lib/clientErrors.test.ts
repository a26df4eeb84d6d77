import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createErrorReporter, startReportingUncaughtErrors } from './clientErrors.ts'

let sent: Record<string, unknown>[] = []

beforeEach(() => {
  sent = []
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const page = Object.assign(new EventTarget(), {
    Quorvin: { csrfToken: 'csrf-1' },
    location: { href: 'https://qv.example/v2/chat?thread=7&draft_token=abc#access_token=def' },
  })
  vi.stubGlobal('window', page)
  vi.stubGlobal('navigator', { userAgent: 'Test' })
  vi.stubGlobal('fetch', async (_: string, { body }: { body: string }) => {
    sent.push(JSON.parse(body))
    throw new TypeError('offline')
  })
})
afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

test('an error report contains the error and the page’s URL, with secrets removed and long texts shortened', () => {
  const error = new Error('401 for Authorization: Bearer abc.def with csrf-1')
  error.stack = Array.from({ length: 20 }, (_, line) => `at line ${line}`).join('\n')
  createErrorReporter()('window.onerror', error, { filename: 'x'.repeat(9000), lineno: 3 })
  expect(sent[0]).toMatchObject({
    source: 'window.onerror',
    url: 'https://qv.example/v2/chat?thread=7&draft_token=…#access_token=…',
    lineno: 3,
  })
  expect(JSON.stringify(sent[0])).not.toMatch(/abc|def|csrf-1/)
  expect(String(sent[0]?.['stack']).split('\n')).toHaveLength(8)
  expect(String(sent[0]?.['filename'])).toHaveLength(2000)
})

test('an unhandled rejection is reported even if its reason isn’t an `Error`', () => {
  const report = createErrorReporter()
  report('unhandledrejection', 'gone')
  report('unhandledrejection', undefined, { message: 'own words' })
  expect(sent).toMatchObject([{ message: 'gone', stack: '' }, { message: 'own words' }])
})

test('an error that keeps occurring is reported at most ten times per minute', () => {
  const report = createErrorReporter()
  for (let count = 0; count < 100; count++) report('window.onerror', new Error('again'))
  expect(sent).toHaveLength(10)
})

test('ResizeObserver warnings are neither reported nor passed on to other listeners', () => {
  const stop = startReportingUncaughtErrors()
  const later = vi.fn()
  window.addEventListener('error', later)
  const dispatchError = (message: string) =>
    window.dispatchEvent(Object.assign(new Event('error', { cancelable: true }), { message }))
  dispatchError('ResizeObserver loop completed with undelivered notifications.')
  expect(later).not.toHaveBeenCalled()
  expect(sent).toHaveLength(0)
  dispatchError('x is not a function')
  expect(later).toHaveBeenCalledOnce()
  expect(sent).toMatchObject([{ message: 'x is not a function' }])
  stop()
})
