import { parseNumericId, toTextOrEmpty } from '../../../lib/read.ts'
import type { Conversation } from '../conversation.ts'
import type { BackgroundKind, BackgroundOperation, BackgroundPort } from '../ports.ts'
import type { HistoryMessage } from '../records.ts'
import type { UpdateCheck } from './pollForUpdates.ts'
import { createResearchTracker, type Research } from './research.ts'
import { createBackgroundResultTracker, getOperationStatus } from './results.ts'

interface Background extends BackgroundPort {
  research: Research['store']
  checks: readonly UpdateCheck[]
}

/**
 * Tracks work that the service finishes after an answer, such as images and research reports.
 * `pollForUpdates` polls for the results.
 */
export function createBackgroundTaskTracker(conversation: Conversation): Background {
  const research = createResearchTracker(conversation)
  const results = createBackgroundResultTracker(conversation)

  /**
   * Results are only searched in messages after `startMessageId`. Research reports don't need it,
   * because the service lists them separately.
   */
  function startTracking(
    kind: BackgroundKind,
    operationId: string,
    threadId: number,
    startMessageId: number,
  ) {
    if (kind === 'research') research.track(operationId, threadId)
    else results.track(kind, operationId, threadId, startMessageId)
  }
  const stopTracking = (kind: BackgroundKind, operationId: string) =>
    kind === 'research'
      ? research.stopTrackingIfFinished(operationId)
      : results.stopTracking(kind, operationId)

  return {
    research: research.store,
    checks: [...results.checks, research.check],

    track(kind, event) {
      const operationId = toTextOrEmpty(event.operation_uuid ?? event['operationUuid']).trim()
      const { threadId: openThreadId } = conversation.getState()
      const threadId = parseNumericId(event.thread_id ?? event['threadId'] ?? openThreadId)
      if (operationId && threadId)
        startTracking(kind, operationId, threadId, getStartMessageId(kind, event))
    },

    restore(threadId, messages) {
      for (const kind of ['composition', 'media', 'research'] as const) {
        const operations = messages.flatMap((message) => readOperation(kind, message) ?? [])
        // An operation can have two messages: one that says that it's queued, and its result.
        const finishedIds = new Set(
          operations.flatMap(({ status, operationId }) => (status === 'queued' ? [] : operationId)),
        )
        for (const { operationId, messageId } of operations)
          if (finishedIds.has(operationId)) stopTracking(kind, operationId)
          else startTracking(kind, operationId, threadId, messageId)
      }
    },
  }
}

/**
 * Returns the ID of the message that started the operation, because only later messages can contain
 * its result. If the ID is unknown, returns 0, so that all messages are checked.
 */
function getStartMessageId(kind: BackgroundKind, event: BackgroundOperation): number {
  const messageId = parseNumericId(event.after_message_id)
  if (messageId) return messageId
  // Only events about images and videos can contain it as `message_id`.
  return (kind === 'media' && parseNumericId(event['message_id'])) || 0
}

/**
 * Reads which background operation of this kind a stored message belongs to, and its status. Returns
 * null if it belongs to none.
 */
function readOperation(kind: BackgroundKind, message: HistoryMessage) {
  const operationId = toTextOrEmpty(message.operation_uuid).trim()
  const status = getOperationStatus(kind, message)
  const messageId = parseNumericId(message.id) ?? 0
  return operationId && status ? { operationId, status, messageId } : null
}
