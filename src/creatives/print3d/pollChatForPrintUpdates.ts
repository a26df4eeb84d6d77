import type { CreativeChatEvent } from '../../kit/panels/index.ts'
import { RequestError } from '../../lib/http.ts'
import { pollUntilStopped } from '../../lib/poll.ts'
import { toObjectOrEmpty, parseNumericId, toObjectList } from '../../lib/read.ts'
import { creativesApi } from '../api.ts'

/**
 * Intervals for polling messages about 3D models, in milliseconds: `more` if the service has
 * further messages, `active` while a model is being created, and `idle` otherwise.
 */
const POLL_INTERVALS = { more: 500, active: 4000, idle: 15_000 }

/**
 * Polls for messages about 3D models in a conversation, and passes them to `onEvent`. This
 * continues while the Creatives panel is closed.
 */
export function pollChatForPrintUpdates(
  threadId: number,
  onEvent: (event: CreativeChatEvent) => void,
): () => void {
  let lastMessageId = 0
  let wait = POLL_INTERVALS.idle
  const stop = pollUntilStopped(
    async (signal) => {
      wait = POLL_INTERVALS.idle
      const address = `cad/updates?thread_id=${threadId}&after_id=${lastMessageId}`
      const answer = await creativesApi(address, null, { signal }).catch((failure: unknown) => {
        const isOver = failure instanceof RequestError && [403, 404].includes(failure.status)
        if (isOver) stop()
        throw failure
      })
      if (signal.aborted) return
      for (const event of toObjectList(toObjectOrEmpty(answer)['events'])) {
        const message = parseNumericId(event['message_id'])
        if (event['thread_id'] !== threadId || !message || message <= lastMessageId) continue
        lastMessageId = message
        onEvent(event as unknown as CreativeChatEvent)
      }
      if (answer['has_more'] === true) wait = POLL_INTERVALS.more
      else if (answer['active'] === true) wait = POLL_INTERVALS.active
    },
    { everyMs: () => wait },
  )
  return stop
}
