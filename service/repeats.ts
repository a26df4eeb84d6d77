import type { Call } from './call.ts'

/** A write that is sent again with the same request id and body gets the first one's answer. */
export function createRepeats() {
  const answers = new Map<string, Promise<Response>>()

  return {
    async once(call: Call, respond: () => Promise<Response>): Promise<Response> {
      const key = keyOf(call)
      if (!key) return respond()
      const first = answers.get(key) ?? respond()
      answers.set(key, first)
      const response = await first
      if (response.status >= 500) answers.delete(key)
      return response.clone()
    },
  }
}

function keyOf({ method, path, request, body, json }: Call): string | null {
  const id = request.headers.get('x-client-request-id') ?? json()['client_request_id']
  const isStream = request.headers.get('accept')?.includes('text/event-stream')
  if (!id || method === 'GET' || isStream) return null
  return JSON.stringify([method, path, id, body])
}
