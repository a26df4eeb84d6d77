import type { Call } from './call.ts'
import { refuse } from './refusal.ts'
import { createEventStreamResponse, pause } from './stream.ts'

/**
 * Tells the service to respond differently to the next requests of a route, for tests: later, with
 * an error, or not at all.
 */
export interface Staging {
  /**
   * Method and path of the requests, for example "GET /api/daily-tasks/*". See `matchesPath` for
   * the use of stars.
   */
  route: string
  /**
   * Only changes the responses to requests whose body or query contains these values. Null stands
   * for a missing field.
   */
  with?: Record<string, string | number | boolean | null>
  /** Number of requests whose response is changed. Defaults to 1. */
  times?: number
  /**
   * Delays the response by this number of milliseconds. The response is created before the delay,
   * so it can be outdated when it arrives.
   */
  delayMs?: number
  /**
   * Delays responses until `release(hold)` is called. Releasing them in another order changes the
   * order in which they arrive.
   */
  hold?: string
  /**
   * Status and body of a response that replaces the regular one. If the body is text, it is sent
   * unchanged, for example as the events of a stream.
   */
  status?: number
  body?: unknown
  /**
   * The second part of an event stream, which is sent after `release(hold)` was called. `body` is
   * the first part, which is sent immediately.
   */
  rest?: string
  /** Closes the connection without processing the request. */
  drop?: boolean
  /**
   * Closes the connection after processing the request, so that the app can't know whether it
   * worked.
   */
  lose?: boolean
}

export interface LogEntry {
  method: string
  path: string
  query: Record<string, string>
  headers: Record<string, string>
  /**
   * Body of the request. Forms are logged as a list of fields, in the order in which they were
   * sent.
   */
  body: unknown
  at: number
}

export type Control = ReturnType<typeof createServiceControlForTests>

/**
 * Lets browser tests control the local service, for example to delay its responses. See
 * `e2e/app.ts`.
 */
export function createServiceControlForTests() {
  const log: LogEntry[] = []
  let stagings: (Staging & { times: number; gate: Gate })[] = []
  const gates = new Map<string, Gate>()

  return {
    log,
    stage(staging: Staging) {
      const { hold = '' } = staging
      const gate = gates.get(hold) ?? createManuallyResolvedPromise()
      if (hold) gates.set(hold, gate)
      stagings.push({ times: 1, ...staging, gate })
    },
    release(hold: string) {
      gates.get(hold)?.open()
      gates.delete(hold)
    },
    clear() {
      stagings = []
      for (const { open } of gates.values()) open()
      gates.clear()
    },

    logRequest({ method, path, query, request, body, form }: Call) {
      const fields = [...form].map(toSerializableFormField)
      log.push({
        method,
        path,
        query: Object.fromEntries(query),
        headers: Object.fromEntries(request.headers),
        body: fields.length > 0 ? fields : body,
        at: Date.now(),
      })
      // Limit the log of requests, because the service can run for days.
      if (log.length > 5000) log.shift()
    },

    /**
     * Returns the response that a test has staged for this request. Without one, the feature
     * responds as usual.
     */
    async answer(call: Call, respond: () => Promise<Response>): Promise<Response> {
      const staging = stagings.find((entry) => entry.times > 0 && matchesStagedRequest(entry, call))
      if (!staging) return respond()
      staging.times--
      const response = createStagedResponse(staging) ?? (await respond())
      if (staging.delayMs) await pause(staging.delayMs)
      if (staging.hold && staging.rest === undefined) await staging.gate.opened
      return staging.lose ? createDroppedConnectionResponse() : response
    },
  }
}

/**
 * Creates the response that a test has staged. Returns null if the feature should respond as usual.
 */
function createStagedResponse({ drop, status, body, rest, gate }: Staging & { gate: Gate }) {
  if (drop) return createDroppedConnectionResponse()
  if (rest !== undefined)
    return createEventStreamResponse(async ({ sendRaw }) => {
      sendRaw(String(body))
      await gate.opened
      sendRaw(rest)
    })
  if (status === undefined && body === undefined) return null
  if (typeof body === 'string') return new Response(body, { status: status ?? 200 })
  return body === undefined
    ? refuse(status ?? 500, 'Staged failure.').response
    : Response.json(body, { status: status ?? 200 })
}

const createDroppedConnectionResponse = () =>
  new Response(null, { headers: { 'x-local-drop': '1' } })

/**
 * Returns whether a path matches a pattern. A star stands for one part of the path, or at the end
 * for everything that follows.
 */
export function matchesPath(path: string, pathPattern: string): boolean {
  const pattern = pathPattern
    .replaceAll('.', '\\.')
    .replace(/\*$/, '.*')
    .replaceAll(/\*(?=\/)/g, '[^/]+')
  return new RegExp(`^${pattern}$`).test(path)
}

function matchesStagedRequest(staging: Staging, { method, path, query, json }: Call): boolean {
  const [expectedMethod, expectedPath = ''] = staging.route.split(' ')
  if (expectedMethod !== '*' && expectedMethod !== method) return false
  const body = json()
  const isValueInRequest = ([name, value]: [string, unknown]) =>
    query.has(name) ? query.getAll(name).includes(String(value)) : (body[name] ?? null) === value
  return (
    matchesPath(path, expectedPath) && Object.entries(staging.with ?? {}).every(isValueInRequest)
  )
}

function toSerializableFormField([name, value]: [string, FormDataEntryValue]) {
  return typeof value === 'string'
    ? [name, value]
    : [name, { name: value.name, type: value.type, size: value.size }]
}

interface Gate {
  opened: Promise<void>
  open(): void
}

function createManuallyResolvedPromise(): Gate {
  let open = () => {}
  const opened = new Promise<void>((resolve) => {
    open = resolve
  })
  return { opened, open }
}
