import { applyUiEvents, trackBackgroundOperation, type AnswerContext } from './answerEvents.ts'
import { IncompleteStreamError } from '../sending/failure.ts'
import {
  isObjectWithFields,
  toArrayOrEmpty,
  parseJsonObjectOrNull,
  toTextOrEmpty,
  type Fields,
} from '../../../lib/read.ts'
import { revealAnswerBubble } from './steps.ts'
import { readAnswerToolMetadata } from './toolMeta.ts'

/** Receives an answer that is sent as a single JSON object. */
export async function receiveJsonAnswer(context: AnswerContext, response: Response): Promise<void> {
  const { conversation, turn } = context
  const { voice } = conversation.ports
  const reply = parseJsonObjectOrNull(await turn.waitWhileActive(response.text().catch(() => '')))
  if (!reply) throw new IncompleteStreamError('Part of the answer is missing.')
  if (isObjectWithFields(reply['tool_meta']))
    turn.meta = readAnswerToolMetadata(
      reply['tool_meta'],
      'Ignoring malformed JSON fallback envelope',
    )
  applyUiEvents(reply['ui_events'], context)
  trackQueuedMedia(reply, context)

  turn.isAnsweredByPerson = Boolean(reply['human_message'])
  if (turn.isAnsweredByPerson) return voice.stop()
  const text = toTextOrEmpty(reply['response'])
  revealAnswerBubble(conversation, turn)
  turn.answer.replace(text)
  if (voice.isOn() && text) voice.feed(text, true)
  else voice.fail('No voice answer was returned. Continue in text to check the result.')
}

/**
 * Tracks an image or video that the service is still creating and sends later. Web research is
 * skipped, because it has its own event.
 */
function trackQueuedMedia(reply: Fields, context: AnswerContext): void {
  const { status, operation_uuid, thread_id, ui_events } = reply
  const isResearch = toArrayOrEmpty<Fields>(ui_events).some(
    (event) => event?.['type'] === 'web_research_background_queued',
  )
  if (status === 'queued' && operation_uuid && !isResearch)
    trackBackgroundOperation('media', { operation_uuid, thread_id, after_message_id: 0 }, context)
}
