import { createHttpClient, getDefaultErrorMessageOptions } from '../../../lib/http.ts'
import { number, object } from '../../../lib/read.ts'

// The bell needs only this request when the page loads. All others are in `bellMessages.ts`, which
// loads with the card.

const request = createHttpClient({
  errorMessageSources: [],
  ...getDefaultErrorMessageOptions('Messages could not be loaded.'),
})

export async function loadUnreadMessageCount(signal: AbortSignal): Promise<number> {
  const { count } = await request('/api/messages/unread-count', {
    signal,
    read: object({ count: number }),
  })
  return count
}
