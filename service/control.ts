import type { Call } from './call.ts'

/** What the next answers of a path do instead of, or before, the feature's own. */
export interface Staging {
  /** For example "GET /api/daily-tasks"; a path may end in "*". */
  route: string
  /** How many requests it applies to. */
  times?: number
  delayMs?: number
  /** Waits until `release(hold)`: answers released in another order arrive in another order. */
  hold?: string
  /** Replaces the answer. */
  status?: number
  body?: unknown
  /** Breaks the connection without an answer. */
  drop?: boolean
}

export interface LogEntry {
  method: string
  path: string
  query: Record<string, string>
  headers: Record<string, string>
  body: unknown
  at: number
}

export type Control = ReturnType<typeof createControl>

/** Lets tests drive the service from outside: see `e2e/app.ts`. */
export function createControl() {
  const log: LogEntry[] = []
  const stagings: Staging[] = []
  const held = new Map<string, PromiseWithResolvers<void>>()

  const hold = (name: string) => {
    const known = held.get(name) ?? withResolvers()
    held.set(name, known)
    return known
  }

  return {
    log,
    stage: (staging: Staging) => void stagings.push({ times: 1, ...staging }),
    release: (name: string) => hold(name).resolve(),
    clear() {
      stagings.length = 0
      for (const { resolve } of held.values()) resolve()
    },

    receive({ method, path, query, request, body, form }: Call) {
      log.push({
        method,
        path,
        query: Object.fromEntries(query),
        headers: Object.fromEntries(request.headers),
        body: [...form].length > 0 ? [...form].map(readable) : body,
        at: Date.now(),
      })
    },

    /** The staged answer, or null when the feature answers itself. */
    async staged({ method, path }: Call): Promise<Response | null> {
      const staging = stagings.find(
        (entry) => entry.times! > 0 && covers(entry.route, method, path),
      )
      if (!staging) return null
      staging.times!--
      if (staging.delayMs) await new Promise((done) => setTimeout(done, staging.delayMs))
      if (staging.hold) await hold(staging.hold).promise
      if (staging.drop) return DROPPED
      if (staging.status === undefined && staging.body === undefined) return null
      const status = staging.status ?? 200
      const { body = { error: 'Staged failure.' } } = staging
      return typeof body === 'string'
        ? new Response(body, { status })
        : Response.json(body, { status })
    },
  }
}

/** Tells the server to close the socket. */
export const DROPPED = new Response(null, { headers: { 'x-local-drop': '1' } })

function covers(route: string, method: string, path: string): boolean {
  const [wantedMethod, wanted = ''] = route.split(' ')
  if (wantedMethod !== '*' && wantedMethod !== method) return false
  return wanted.endsWith('*') ? path.startsWith(wanted.slice(0, -1)) : wanted === path
}

function readable([name, value]: [string, FormDataEntryValue]) {
  return typeof value === 'string'
    ? [name, value]
    : [name, { name: value.name, type: value.type, size: value.size }]
}

function withResolvers(): PromiseWithResolvers<void> {
  let resolve = () => {}
  let reject = () => {}
  const promise = new Promise<void>((done, failed) => {
    resolve = done
    reject = failed
  })
  return { promise, resolve, reject }
}
