import type { CreativeChatEvent } from '../../kit/panels/index.ts'
import { RequestError } from '../../lib/http.ts'
import { startPoll } from '../../lib/poll.ts'
import { fieldsOf, idOf, recordsOf } from '../../lib/read.ts'
import { creativesApi } from '../api.ts'

/**
 * Polling intervals in milliseconds: if there are more messages, while a model is being created,
 * and otherwise.
 */
const WAIT = { more: 500, active: 4000, idle: 15_000 }

/** Delivers the messages about 3D models in a conversation, even if the studio is closed. */
export function pollPrintUpdates(
  threadId: number,
  deliver: (event: CreativeChatEvent) => void,
): () => void {
  let after = 0
  let wait = WAIT.idle
  const stop = startPoll(
    async (signal) => {
      wait = WAIT.idle
      const address = `cad/updates?thread_id=${threadId}&after_id=${after}`
      const answer = await creativesApi(address, null, { signal }).catch((failure: unknown) => {
        const isOver = failure instanceof RequestError && [403, 404].includes(failure.status)
        if (isOver) stop()
        throw failure
      })
      if (signal.aborted) return
      for (const event of recordsOf(fieldsOf(answer)['events'])) {
        const message = idOf(event['message_id'])
        if (event['thread_id'] !== threadId || !message || message <= after) continue
        after = message
        deliver(event as unknown as CreativeChatEvent)
      }
      if (answer['has_more'] === true) wait = WAIT.more
      else if (answer['active'] === true) wait = WAIT.active
    },
    { everyMs: () => wait },
  )
  return stop
}
