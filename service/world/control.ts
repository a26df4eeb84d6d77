import type { Call } from './call.ts'
import { refuse } from './refusal.ts'
import { eventStream, pause } from './stream.ts'

/** What becomes of the next answers of a path. */
export interface Staging {
  /** For example "GET /api/daily-tasks/*": see `fits`. */
  route: string
  /** Only requests whose body or query holds these fields; null stands for a missing one. */
  with?: Record<string, string | number | boolean | null>
  /** How many requests it applies to: one, unless told otherwise. */
  times?: number
  /** A late answer tells what was true when it was asked for. */
  delayMs?: number
  /** The same until `release(hold)`: answers released in another order arrive in another order. */
  hold?: string
  /** Replaces the answer. A text is sent as it stands: as the frames of a stream, for example. */
  status?: number
  body?: unknown
  /** What a stream goes on with after `release(hold)`; its `body` is sent at once. */
  rest?: string
  /** Breaks the connection; the request never arrived. */
  drop?: boolean
  /** Breaks the connection; what the request asked for was done, but the app can't know it. */
  lose?: boolean
}

export interface LogEntry {
  method: string
  path: string
  query: Record<string, string>
  headers: Record<string, string>
  /** Forms are lists of their fields, in the order in which they were sent. */
  body: unknown
  at: number
}

export type Control = ReturnType<typeof createControl>

/** Lets tests drive the service from outside: see `e2e/app.ts`. */
export function createControl() {
  const log: LogEntry[] = []
  let stagings: (Staging & { times: number; gate: Gate })[] = []
  const gates = new Map<string, Gate>()

  return {
    log,
    stage(staging: Staging) {
      const { hold = '' } = staging
      const gate = gates.get(hold) ?? createGate()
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

    receive({ method, path, query, request, body, form }: Call) {
      const fields = [...form].map(readable)
      log.push({
        method,
        path,
        query: Object.fromEntries(query),
        headers: Object.fromEntries(request.headers),
        body: fields.length > 0 ? fields : body,
        at: Date.now(),
      })
      // The service may run for days.
      if (log.length > 5000) log.shift()
    },

    /** Answers a request in the way that is staged for it, or else as the feature does. */
    async answer(call: Call, respond: () => Promise<Response>): Promise<Response> {
      const staging = stagings.find((entry) => entry.times > 0 && covers(entry, call))
      if (!staging) return respond()
      staging.times--
      const response = standInFor(staging) ?? (await respond())
      if (staging.delayMs) await pause(staging.delayMs)
      if (staging.hold && staging.rest === undefined) await staging.gate.opened
      return staging.lose ? broken() : response
    },
  }
}

/** What is answered in the feature's place. */
function standInFor({ drop, status, body, rest, gate }: Staging & { gate: Gate }) {
  if (drop) return broken()
  if (rest !== undefined)
    return eventStream(async ({ raw }) => {
      raw(String(body))
      await gate.opened
      raw(rest)
    })
  if (status === undefined && body === undefined) return null
  if (typeof body === 'string') return new Response(body, { status: status ?? 200 })
  return body === undefined
    ? refuse(status ?? 500, 'Staged failure.').response
    : Response.json(body, { status: status ?? 200 })
}

const broken = () => new Response(null, { headers: { 'x-local-drop': '1' } })

/** A star stands for one part of the path, at the end for all that follows. */
export function fits(path: string, wanted: string): boolean {
  const pattern = wanted
    .replaceAll('.', '\\.')
    .replace(/\*$/, '.*')
    .replaceAll(/\*(?=\/)/g, '[^/]+')
  return new RegExp(`^${pattern}$`).test(path)
}

function covers(staging: Staging, { method, path, query, json }: Call): boolean {
  const [wantedMethod, wanted = ''] = staging.route.split(' ')
  if (wantedMethod !== '*' && wantedMethod !== method) return false
  const body = json()
  const holds = ([name, value]: [string, unknown]) =>
    query.has(name) ? query.getAll(name).includes(String(value)) : (body[name] ?? null) === value
  return fits(path, wanted) && Object.entries(staging.with ?? {}).every(holds)
}

function readable([name, value]: [string, FormDataEntryValue]) {
  return typeof value === 'string'
    ? [name, value]
    : [name, { name: value.name, type: value.type, size: value.size }]
}

interface Gate {
  opened: Promise<void>
  open(): void
}

function createGate(): Gate {
  let open = () => {}
  const opened = new Promise<void>((resolve) => {
    open = resolve
  })
  return { opened, open }
}
