import type { BackgroundKind, BackgroundPort } from '../ports.ts'
import type { Conversation } from '../conversation.ts'
import { parseNumericId, toTextOrEmpty } from '../../../lib/read.ts'
import type { HistoryMessage } from '../records.ts'
import type { UpdateCheck } from './pollForUpdates.ts'
import { createResearchTracker, type Research } from './research.ts'
import { createBackgroundResultTracker } from './results.ts'

export interface Background extends BackgroundPort {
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

  const track: BackgroundPort['track'] = (kind, event) => {
    const operation = toTextOrEmpty(event.operation_uuid ?? event['operationUuid']).trim()
    const givenThreadId = event.thread_id ?? event['threadId'] ?? conversation.getState().threadId
    const threadId = parseNumericId(givenThreadId)
    if (!operation || !threadId) return
    if (kind === 'research') return research.track(operation, threadId)
    // The result is a later message than this one.
    const afterMessageId =
      parseNumericId(event.after_message_id) ??
      (kind === 'media' ? parseNumericId(event['message_id']) : 0)
    results.track(kind, operation, threadId, afterMessageId ?? 0)
  }
  const stopTrackingOperation = (kind: BackgroundKind, operation: string) =>
    kind === 'research'
      ? research.stopTrackingIfFinished(operation)
      : results.stopTracking(kind, operation)

  return {
    research: research.store,
    checks: [...results.checks, research.check],
    track,

    restore(threadId, messages) {
      for (const kind of ['composition', 'media', 'research'] as const) {
        const operations = messages.flatMap(
          (message) => getBackgroundOperation(kind, message) ?? [],
        )
        const finishedOperations = new Set(
          operations.flatMap(({ status, operation }) => (status === 'queued' ? [] : operation)),
        )
        for (const { operation, id } of operations)
          if (finishedOperations.has(operation)) stopTrackingOperation(kind, operation)
          else track(kind, { operation_uuid: operation, thread_id: threadId, after_message_id: id })
      }
    },
  }
}

/** Reads which background operation of this kind a stored message belongs to, and its status. */
function getBackgroundOperation(kind: BackgroundKind, message: HistoryMessage) {
  const operation = toTextOrEmpty(message.operation_uuid).trim()
  const status = getOperationStatus(kind, message)
  return operation && status ? { operation, status, id: message.id } : null
}

function getOperationStatus(kind: BackgroundKind, message: HistoryMessage): string | undefined {
  switch (kind) {
    case 'composition':
      // The service only sets this status while a composition is queued, so a message without it is
      // completed.
      return message.source_archive_composition_status || 'completed'
    case 'media':
      return message.media_generation_status
    case 'research':
      return message.web_research_background_status
  }
}
