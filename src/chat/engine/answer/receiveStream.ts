import { pause } from '../../../lib/pause.ts'
import { applyEvent, type Answering } from './answerEvents.ts'
import { parseSseEvents } from './eventStream.ts'
import type { FollowupRun } from '../records.ts'
import { IncompleteStreamError } from '../sending/failure.ts'
import { showAnswer } from './steps.ts'

/**
 * How long to wait for the connection to close after a complete answer, because metadata may
 * follow.
 */
const LAST_WORDS_MS = 2000
/** How long the stream may stay silent after the service has finished the request. */
const SILENCE_MS = 5000

/** Receives a streamed answer. It's complete after the event `[DONE]`. */
export async function receiveStream(answering: Answering, response: Response): Promise<void> {
  const { conversation, turn } = answering
  if (!response.body) throw new Error('No response body')
  showAnswer(conversation, turn)
  const reader = response.body.getReader()
  const silence = watchSilence(answering)
  try {
    await readEvents(answering, reader, silence)
  } finally {
    silence.stop()
    reader.cancel().catch(() => {})
  }
}

async function readEvents(
  answering: Answering,
  reader: ReadableStreamDefaultReader<Uint8Array>,
  silence: ReturnType<typeof watchSilence>,
): Promise<void> {
  const { conversation, turn, pacer } = answering
  const decoder = new TextDecoder()
  const buffer = { text: '' }
  let isComplete = false
  let closing = silence.tooLong
  for (;;) {
    const next = reader.read().catch(() => END)
    const { done, value } = await turn.step(Promise.race([next, closing]))
    if (done) break
    silence.reset()
    conversation.ports.voice.signal()
    buffer.text += decoder.decode(value, { stream: true })
    for (const payload of parseSseEvents(buffer)) {
      if (payload !== '[DONE]') {
        applyEvent(payload, answering)
        continue
      }
      pacer.finish()
      if (!isComplete) closing = pause(LAST_WORDS_MS).then(() => END)
      isComplete = true
    }
  }
  if (!isComplete) throw new IncompleteStreamError('The answer was cut off.')
}

/**
 * The result for every way in which the connection can end. Only `[DONE]` shows whether the answer
 * was complete.
 */
const END = { done: true, value: undefined } as const

/**
 * Some connections die without an error. When the list of requests says that the service is done
 * and nothing has arrived for some time, the stream counts as closed.
 */
function watchSilence({ conversation, turn }: Answering) {
  const { followups } = conversation.ports
  const isDone = ({ run_id, status }: FollowupRun) =>
    run_id === turn.requestId && status !== 'running'
  let heardAt = Date.now()
  let timer: ReturnType<typeof setInterval> | undefined
  const tooLong = new Promise<typeof END>((done) => {
    timer = setInterval(() => {
      if (!followups.getState().runs.some(isDone)) heardAt = Date.now()
      else if (Date.now() - heardAt >= SILENCE_MS) done(END)
    }, 1000)
  })
  return {
    tooLong,
    reset() {
      heardAt = Date.now()
    },
    stop: () => clearInterval(timer),
  }
}
