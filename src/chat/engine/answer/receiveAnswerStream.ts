import { pause } from '../../../lib/pause.ts'
import { applyStreamEvent, type AnswerContext } from './answerEvents.ts'
import { parseSseEvents } from './eventStream.ts'
import type { FollowupRun } from '../records.ts'
import { IncompleteStreamError } from '../sending/failure.ts'
import { revealAnswerBubble } from './steps.ts'

/**
 * How long to wait for the connection to close after a complete answer, in ms. Metadata can follow
 * the answer until then.
 */
const CLOSE_TIMEOUT_MS = 2000
/**
 * How long, in ms, the stream of an answer may stay silent after the service has finished the
 * request.
 */
const MAX_SILENCE_MS = 5000

/** Receives a streamed answer. It's complete after the event `[DONE]`. */
export async function receiveAnswerStream(
  context: AnswerContext,
  response: Response,
): Promise<void> {
  const { conversation, turn } = context
  if (!response.body) throw new Error('No response body')
  revealAnswerBubble(conversation, turn)
  const reader = response.body.getReader()
  const silence = createStreamTimeout(context)
  try {
    await processStreamEvents(context, reader, silence)
  } finally {
    silence.stop()
    reader.cancel().catch(() => {})
  }
}

async function processStreamEvents(
  context: AnswerContext,
  reader: ReadableStreamDefaultReader<Uint8Array>,
  streamTimeout: ReturnType<typeof createStreamTimeout>,
): Promise<void> {
  const { conversation, turn, pacer } = context
  const decoder = new TextDecoder()
  const buffer = { text: '' }
  let isComplete = false
  let connectionEnd = streamTimeout.whenTimedOut
  for (;;) {
    const nextChunk = reader.read().catch(() => STREAM_END)
    const { done, value } = await turn.waitWhileActive(Promise.race([nextChunk, connectionEnd]))
    if (done) break
    streamTimeout.reset()
    conversation.ports.voice.reportActivity()
    buffer.text += decoder.decode(value, { stream: true })
    for (const payload of parseSseEvents(buffer)) {
      if (payload !== '[DONE]') {
        applyStreamEvent(payload, context)
        continue
      }
      pacer.finish()
      if (!isComplete) connectionEnd = pause(CLOSE_TIMEOUT_MS).then(() => STREAM_END)
      isComplete = true
    }
  }
  if (!isComplete) throw new IncompleteStreamError('The answer was cut off.')
}

/**
 * Returned if reading the stream fails or times out, so that this is handled like the normal end of
 * the stream. Whether the answer is complete only depends on the event `[DONE]`.
 */
const STREAM_END = { done: true, value: undefined } as const

/**
 * Detects connections that died without an error. If the service has finished the request, but
 * nothing has arrived for `MAX_SILENCE_MS`, the stream counts as closed.
 */
function createStreamTimeout({ conversation, turn }: AnswerContext) {
  const { followups } = conversation.ports
  const isFinishedRunOfTurn = ({ run_id, status }: FollowupRun) =>
    run_id === turn.requestId && status !== 'running'
  let lastDataAt = Date.now()
  let timer: ReturnType<typeof setInterval> | undefined
  const whenTimedOut = new Promise<typeof STREAM_END>((done) => {
    timer = setInterval(() => {
      if (!followups.getState().runs.some(isFinishedRunOfTurn)) lastDataAt = Date.now()
      else if (Date.now() - lastDataAt >= MAX_SILENCE_MS) done(STREAM_END)
    }, 1000)
  })
  return {
    whenTimedOut,
    reset() {
      lastDataAt = Date.now()
    },
    stop: () => clearInterval(timer),
  }
}
