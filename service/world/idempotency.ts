import type { Call } from './call.ts'

/**
 * Fields that can contain the id of a request, either in its body or in the `options` of the body.
 */
const REQUEST_ID_FIELDS = ['client_request_id', '_client_request_id', 'request_id', 'request_key']

/**
 * Maximum number of responses that are kept for repeated requests. A request is usually repeated
 * long before there are this many newer responses.
 */
const MAX_RESPONSES = 1000

/**
 * Prevents repeated requests from changing data twice. If the id of a request is already known, it
 * gets the same response as the first time, even if its content differs.
 */
export function createRequestDeduplicator() {
  const answers = new Map<string, ReturnType<typeof createReusableResponse>>()

  return async (call: Call, getResponse: () => Promise<Response>): Promise<Response> => {
    const id = getRequestId(call)
    if (!id || call.method === 'GET') return getResponse()
    const key = `${call.method} ${call.path} ${id}`
    const first = answers.get(key) ?? getResponse().then(createReusableResponse)
    answers.set(key, first)
    // Limit the number of stored responses, because the service can run for days.
    const [oldest = ''] = answers.keys()
    if (answers.size > MAX_RESPONSES) answers.delete(oldest)
    const { ok, send } = await first
    if (!ok) answers.delete(key)
    return send()
  }
}

/**
 * Creates a response that can be sent several times. `clone()` isn't used, because Node would keep
 * a part of each clone in memory.
 */
async function createReusableResponse(response: Response) {
  const body = await response.arrayBuffer()
  return { ok: response.ok, send: () => new Response(body.byteLength > 0 ? body : null, response) }
}

function getRequestId({ request, json }: Call): string | null | undefined {
  const { options, ...sent } = json<{ options: object }>()
  const named: Record<string, string> = { ...options, ...sent }
  return (
    request.headers.get('x-client-request-id') ??
    REQUEST_ID_FIELDS.map((name) => named[name]).find(Boolean)
  )
}
