import { pause } from '../../../lib/pause.ts'
import { applyEvent, type Answering } from './answerEvents.ts'
import { parseSseEvents } from './eventStream.ts'
import type { FollowupRun } from '../records.ts'
import { IncompleteStreamError } from '../sending/failure.ts'
import { showAnswer } from './steps.ts'

/** How long a complete answer waits for the connection to close: more about it may follow. */
const LAST_WORDS_MS = 2000
/** How long nothing may be heard of an answer whose request has ended. */
const SILENCE_MS = 5000

/** Takes an answer that comes in pieces: a stream of events, complete once its mark has come. */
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

/** However the connection ends, only the mark tells whether the answer was complete. */
const END = { done: true, value: undefined } as const

/**
 * Some connections die without a word. The list of requests tells when the service is done: what has
 * not arrived by then, and for some time after, isn't coming.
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
