/** The responses of pending requests, by the ids of the requests. */
const pendingRequests = new Map<string, Promise<unknown>>()

/**
 * Sends a request. If a request with the same id is still pending, returns its response instead of
 * sending another one.
 */
export function reusePendingRequestOrSend<Answer>(
  id: string,
  write: (id: string) => Promise<Answer>,
): Promise<Answer> {
  const pendingResponse = pendingRequests.get(id) as Promise<Answer> | undefined
  if (pendingResponse) return pendingResponse
  const answer = write(id).finally(() => pendingRequests.delete(id))
  pendingRequests.set(id, answer)
  return answer
}
