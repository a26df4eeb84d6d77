import { csrfToken, renewCsrfToken } from './session.ts'

/**
 * Why a request failed: the service's status, its refusal inside a good status, no connection, no
 * answer in time, the caller's own abort, or an answer that is not readable.
 */
export type FailureKind = 'http' | 'refused' | 'network' | 'timeout' | 'aborted' | 'json'

export class RequestError extends Error {
  override name = 'RequestError'

  constructor(
    message: string,
    readonly kind: FailureKind,
    readonly status = 0,
    readonly body: unknown = null,
  ) {
    super(message)
  }
}

/** Where an answer may hold the sentence to show; `fields` is the first entry of `errors`. */
export type ErrorText = 'fields' | 'message' | 'error' | 'response'

export interface ClientOptions {
  /** Put before every path. */
  base?: string
  /** The order in which error texts are looked for. */
  errors?: readonly ErrorText[]
  /** The sentence for an answer without a text of its own. */
  fallback: string | ((status: number) => string)
  /** The sentence for a service that can't be reached; without it, the failure's own description. */
  unreachable?: string
  /** Tells whether a good status really is a success, for example `(body) => body.success`. */
  accept?: (body: Record<string, unknown>) => unknown
  /** What an unreadable body of a good status means. */
  badJson?: 'fail' | 'empty'
  /** Sends `X-Requested-With`. */
  xhr?: boolean
  /** Renews an expired CSRF token once and tries again. */
  retry419?: boolean
  /** Runs after each successful write. */
  onWrite?: (path: string) => void
}

export type Query = Record<string, string | number | boolean | null | undefined>

export interface CallOptions {
  method?: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'
  /** Missing and null values are left out. */
  query?: Query
  json?: unknown
  form?: FormData
  headers?: Record<string, string>
  signal?: AbortSignal | undefined
  timeoutMs?: number
  keepalive?: boolean
  cache?: RequestCache
  read?: 'json' | 'text' | 'blob' | 'response'
}

export interface Client {
  <Answer = Record<string, unknown>>(path: string, options?: CallOptions): Promise<Answer>
}

const DEFAULT_ERRORS: readonly ErrorText[] = ['fields', 'message', 'error']

export function createClient(options: ClientOptions): Client {
  return async <Answer>(path: string, call: CallOptions = {}) => {
    const method = call.method ?? 'GET'
    const limit = timeLimit(call)
    try {
      let response = await send(options, path, call, limit.signal)
      if (response.status === 419 && options.retry419 && (await renewToken(limit.signal)))
        response = await send(options, path, call, limit.signal)
      const answer = await readAnswer(options, response, call.read ?? 'json')
      if (method !== 'GET') options.onWrite?.(path)
      return answer as Answer
    } catch (error) {
      throw describe(error, options, call.signal)
    } finally {
      limit.clear()
    }
  }
}

/** The sentence that an answer gives for its failure, if any. */
export function errorText(
  body: unknown,
  order: readonly ErrorText[] = DEFAULT_ERRORS,
): string | null {
  if (typeof body !== 'object' || body === null) return null
  const answer = body as Record<string, unknown>
  for (const place of order) {
    const text = place === 'fields' ? firstFieldError(answer['errors']) : answer[place]
    if (typeof text === 'string' && text.trim()) return text
  }
  return null
}

export function withQuery(path: string, query: Query = {}): string {
  const pairs = Object.entries(query).filter(([, value]) => value !== undefined && value !== null)
  if (pairs.length === 0) return path
  const text = new URLSearchParams(pairs.map(([name, value]) => [name, String(value)]))
  return `${path}${path.includes('?') ? '&' : '?'}${text}`
}

function send(options: ClientOptions, path: string, call: CallOptions, signal: AbortSignal) {
  const method = call.method ?? 'GET'
  const headers: Record<string, string> = { Accept: 'application/json' }
  if (options.xhr) headers['X-Requested-With'] = 'XMLHttpRequest'
  if (method !== 'GET') headers['X-CSRF-TOKEN'] = csrfToken()
  if (call.json !== undefined) headers['Content-Type'] = 'application/json'
  // The phone shell replaces `window.fetch`, so it is looked up at every call.
  return globalThis.fetch(withQuery((options.base ?? '') + path, call.query), {
    method,
    headers: { ...headers, ...call.headers },
    credentials: 'same-origin',
    signal,
    ...(call.keepalive && { keepalive: true }),
    ...(call.cache && { cache: call.cache }),
    ...(call.json !== undefined
      ? { body: JSON.stringify(call.json) }
      : call.form && { body: call.form }),
  })
}

async function readAnswer(options: ClientOptions, response: Response, read: CallOptions['read']) {
  if (!response.ok) {
    const body: unknown = await response.json().catch(() => null)
    const { fallback } = options
    const sentence =
      errorText(body, options.errors) ??
      (typeof fallback === 'string' ? fallback : fallback(response.status))
    throw new RequestError(sentence, 'http', response.status, body)
  }
  if (read === 'response') return response
  if (read === 'text') return response.text()
  if (read === 'blob') return response.blob()
  return readJson(options, response)
}

async function readJson(options: ClientOptions, response: Response) {
  const text = await response.text()
  let body: unknown
  try {
    body = JSON.parse(text)
  } catch {
    if (options.badJson === 'empty') return {}
    throw new RequestError(fixedSentence(options, response.status), 'json', response.status)
  }
  if (options.accept && !options.accept((body ?? {}) as Record<string, unknown>)) {
    const sentence = errorText(body, options.errors) ?? fixedSentence(options, response.status)
    throw new RequestError(sentence, 'refused', response.status, body)
  }
  return body
}

const fixedSentence = ({ fallback }: ClientOptions, status: number) =>
  typeof fallback === 'string' ? fallback : fallback(status)

function describe(error: unknown, options: ClientOptions, caller?: AbortSignal): RequestError {
  if (error instanceof RequestError) return error
  if (caller?.aborted) return new RequestError('The request was stopped.', 'aborted')
  const own = error instanceof Error ? error.message : String(error)
  if (error instanceof DOMException && error.name === 'TimeoutError')
    return new RequestError(options.unreachable ?? fixedSentence(options, 0), 'timeout')
  return new RequestError(options.unreachable ?? (own || fixedSentence(options, 0)), 'network')
}

/** One signal for the caller's abort and the time limit; the limit also covers reading the body. */
function timeLimit({ signal, timeoutMs }: CallOptions) {
  const controller = new AbortController()
  const stop = () => controller.abort(signal?.reason)
  if (signal?.aborted) stop()
  signal?.addEventListener('abort', stop)
  const timer =
    timeoutMs === undefined
      ? undefined
      : setTimeout(
          () => controller.abort(new DOMException('No answer in time', 'TimeoutError')),
          timeoutMs,
        )
  return {
    signal: controller.signal,
    clear() {
      clearTimeout(timer)
      signal?.removeEventListener('abort', stop)
    },
  }
}

async function renewToken(signal: AbortSignal): Promise<boolean> {
  const response = await globalThis.fetch('/api/csrf-token', {
    headers: { Accept: 'application/json' },
    credentials: 'same-origin',
    signal,
  })
  const body = (await response.json().catch(() => null)) as { csrf_token?: unknown } | null
  if (!response.ok || typeof body?.csrf_token !== 'string') return false
  renewCsrfToken(body.csrf_token)
  return true
}

function firstFieldError(errors: unknown): unknown {
  if (typeof errors !== 'object' || errors === null) return null
  const first: unknown = Object.values(errors)[0]
  return Array.isArray(first) ? first[0] : first
}
