import type { Call } from './call.ts'

/** The names under which writes bring their request id, in their body or its `options`. */
const NAMES = ['client_request_id', '_client_request_id', 'request_id', 'request_key']

/** Who has not heard of a success asks again long before so many others. */
const MOST = 1000

/** A write that was carried out and is sent again gets the same answer, whatever it holds by now. */
export function createRepeats() {
  const answers = new Map<string, Promise<Response>>()

  return async (call: Call, respond: () => Promise<Response>): Promise<Response> => {
    const id = idOf(call)
    if (!id || call.method === 'GET') return respond()
    const key = `${call.method} ${call.path} ${id}`
    const first = answers.get(key) ?? respond()
    answers.set(key, first)
    // The service may run for days.
    const [oldest = ''] = answers.keys()
    if (answers.size > MOST) answers.delete(oldest)
    const response = await first
    if (!response.ok) answers.delete(key)
    return response.clone()
  }
}

function idOf({ request, json }: Call): string | null | undefined {
  const { options, ...sent } = json<{ options: object }>()
  const named: Record<string, string> = { ...options, ...sent }
  return (
    request.headers.get('x-client-request-id') ?? NAMES.map((name) => named[name]).find(Boolean)
  )
}
