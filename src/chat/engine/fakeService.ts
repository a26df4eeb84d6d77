import { afterEach, beforeEach, onTestFinished, vi } from 'vitest'
import { replaceBrowserDialogs } from '../../kit/page/browserDialogs.ts'
import type { ChatStore } from './contract.ts'

/** Creates a fake service and fake timers for each test in a file. */
export function setUpFakeServiceForTests(): { service: ReturnType<typeof createFakeChatService> } {
  const context = {} as { service: ReturnType<typeof createFakeChatService> }
  beforeEach(() => {
    vi.useFakeTimers()
    stubSessionStorage()
    for (const level of ['error', 'warn', 'info'] as const)
      vi.spyOn(console, level).mockImplementation(() => {})
    context.service = createFakeChatService()
  })
  afterEach(async () => {
    // Let pending work end. Otherwise, it would continue in the next test, with that test's timers
    // and service.
    await advanceTimers(0)
    context.service.end()
    vi.restoreAllMocks()
    vi.useRealTimers()
    vi.unstubAllGlobals()
  })
  return context
}

export const advanceTimers = (ms: number) => vi.advanceTimersByTimeAsync(ms)

export const resolveAfter = <Answer>(ms: number, value: Answer) =>
  new Promise<Answer>((done) => setTimeout(done, ms, value))

/**
 * Replaces the browser's dialogs during a test: accepts all confirmations, and answers prompts with
 * `promptAnswer`. Returns an array that collects the texts of all alerts.
 */
export function stubBrowserDialogs(promptAnswer: string | null = null): string[] {
  const alerts: string[] = []
  const recordAlert = (text: string) => void alerts.push(text)
  onTestFinished(
    replaceBrowserDialogs({ alert: recordAlert, confirm: () => true, prompt: () => promptAnswer }),
  )
  return alerts
}

/** Fakes `sessionStorage`, which survives a reload of the page. */
export function stubSessionStorage(): Map<string, string> {
  const items = new Map<string, string>()
  vi.stubGlobal('sessionStorage', {
    getItem: (key: string) => items.get(key) ?? null,
    setItem: (key: string, value: string) => items.set(key, value),
    removeItem: (key: string) => items.delete(key),
  })
  return items
}

/**
 * The conversation as displayed: "user: Hello", and "assistant: Hi…" while the answer is streaming.
 */
export function getDisplayedMessageTexts(chat: ChatStore): string[] {
  return chat.getState().messages.map(({ id, role, content, isStreaming }) => {
    const text = isStreaming ? `${chat.getLiveAnswer(id)?.getText()}…` : content
    return `${role}: ${text.trim()}`
  })
}

export interface ReceivedRequest {
  query: URLSearchParams
  json: Record<string, unknown>
  form: FormData
  signal: AbortSignal
}

type Handler = (request: ReceivedRequest) => unknown

/**
 * Fakes the service in tests of the engine. Requests have names like "GET /api/chat/threads". Those
 * to the chat's endpoint are called "prepare", "send" or "stop", depending on their purpose.
 */
function createFakeChatService() {
  const handlers = new Map<string, Handler>()
  const log: [name: string, request: ReceivedRequest][] = []
  let hasEnded = false

  vi.stubGlobal('fetch', async (address: string, init: RequestInit) => {
    const { pathname, searchParams } = new URL(address, 'http://service')
    const json = typeof init.body === 'string' ? JSON.parse(init.body) : {}
    const isTurn = pathname === '/api/v2/chat/send'
    const name = isTurn ? (json.turn_control ?? 'send') : `${init.method} ${pathname}`
    const request = { query: searchParams, json, form: init.body as FormData, signal: init.signal! }
    log.push([name, request])
    const answer = await rejectWhenAborted(handlers.get(name)?.(request) ?? {}, request.signal)
    if (hasEnded) await new Promise(() => {})
    return answer instanceof Response ? answer : Response.json(answer)
  })

  const service = {
    on: (name: string, handler: Handler) => void handlers.set(name, handler),
    getRequests: (name: string) =>
      log.filter(([entry]) => entry === name).map(([, request]) => request),
    /** Stops responding: requests that are pending or sent later never get a response. */
    end: () => void (hasEnded = true),
  }
  service.on('prepare', () => ({ thread_id: 7 }))
  return service
}

/** A streamed answer whose chunks are sent by the test. */
export function createFakeAnswerStream() {
  const encoder = new TextEncoder()
  let body: ReadableStreamDefaultController<Uint8Array>
  const stream = new ReadableStream<Uint8Array>({ start: (controller) => void (body = controller) })
  return {
    respond({ signal }: ReceivedRequest) {
      signal.addEventListener('abort', () => body.error(signal.reason))
      return new Response(stream, { headers: { 'Content-Type': 'text/event-stream' } })
    },
    sendBytes: (bytes: Uint8Array) => body.enqueue(bytes),
    send: (...events: (object | string)[]) =>
      body.enqueue(encoder.encode(events.map(formatSseEvent).join(''))),
    close: () => body.close(),
    failConnection: () => body.error(new TypeError('network error')),
  }
}

export const formatSseEvent = (event: object | string) =>
  `data: ${typeof event === 'string' ? event : JSON.stringify(event)}\n\n`

function rejectWhenAborted<Result>(result: Result | Promise<Result>, signal: AbortSignal) {
  return new Promise<Result>((resolve, reject) => {
    signal.addEventListener('abort', () => reject(signal.reason))
    Promise.resolve(result).then(resolve, reject)
  })
}
