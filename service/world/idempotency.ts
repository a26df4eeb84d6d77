import type { Call } from './call.ts'

/** The names under which writes bring their request id, in their body or its `options`. */
const NAMES = ['client_request_id', '_client_request_id', 'request_id', 'request_key']

/** Who has not heard of a success asks again long before so many others. */
const MAX = 1000

/** A write that was carried out and is sent again gets the same answer, whatever it holds by now. */
export function createIdempotency() {
  const answers = new Map<string, ReturnType<typeof keep>>()

  return async (call: Call, respond: () => Promise<Response>): Promise<Response> => {
    const id = idOf(call)
    if (!id || call.method === 'GET') return respond()
    const key = `${call.method} ${call.path} ${id}`
    const first = answers.get(key) ?? respond().then(keep)
    answers.set(key, first)
    // The service may run for days.
    const [oldest = ''] = answers.keys()
    if (answers.size > MAX) answers.delete(oldest)
    const { ok, send } = await first
    if (!ok) answers.delete(key)
    return send()
  }
}

/** What can be sent again. Of each `clone()` of a response, Node would keep a part for good. */
async function keep(response: Response) {
  const body = await response.arrayBuffer()
  return { ok: response.ok, send: () => new Response(body.byteLength > 0 ? body : null, response) }
}

function idOf({ request, json }: Call): string | null | undefined {
  const { options, ...sent } = json<{ options: object }>()
  const named: Record<string, string> = { ...options, ...sent }
  return (
    request.headers.get('x-client-request-id') ?? NAMES.map((name) => named[name]).find(Boolean)
  )
}
