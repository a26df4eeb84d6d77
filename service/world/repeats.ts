import type { Call } from './call.ts'

/** The names under which writes bring their request id. */
const NAMES = ['client_request_id', 'request_id', 'request_key']

/**
 * What makes a write a repetition: its request id and body, its id alone, or nothing, for posts that
 * only ask.
 */
export type Repeats = 'same' | 'id' | false

/** A write that was carried out and is sent again gets the same answer. */
export function createRepeats() {
  const answers = new Map<string, Promise<Response>>()

  return {
    async once(call: Call, repeats: Repeats, respond: () => Promise<Response>): Promise<Response> {
      const key = keyOf(call, repeats)
      if (!key) return respond()
      const first = answers.get(key) ?? respond()
      answers.set(key, first)
      const response = await first
      if (!response.ok) answers.delete(key)
      return response.clone()
    },
  }
}

function keyOf({ method, path, request, body, json }: Call, repeats: Repeats): string | null {
  const sent = json()
  const named = NAMES.map((name) => sent[name]).find(Boolean)
  const id = request.headers.get('x-client-request-id') ?? named
  const isStream = request.headers.get('accept')?.includes('text/event-stream')
  if (!id || !repeats || method === 'GET' || isStream) return null
  return JSON.stringify([method, path, id, repeats === 'same' && body])
}
