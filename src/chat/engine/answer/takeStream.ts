import { pause } from '../../../lib/pause.ts'
import { applyEvent, type Answering } from './answerEvents.ts'
import { parseSseEvents } from './eventStream.ts'
import { IncompleteStreamError } from '../sending/failure.ts'
import { showAnswer } from './steps.ts'

/** How long a complete answer waits for the connection to close: more about it may follow. */
const LAST_WORDS_MS = 2000

/** Takes an answer that comes in pieces: a stream of events, complete once its mark has come. */
export async function takeStream(answering: Answering, response: Response): Promise<void> {
  const { conversation, turn } = answering
  if (!response.body) throw new Error('No response body')
  showAnswer(conversation, turn)
  const reader = response.body.getReader()
  try {
    await readEvents(answering, reader)
  } finally {
    reader.cancel().catch(() => {})
  }
}

async function readEvents(
  answering: Answering,
  reader: ReadableStreamDefaultReader<Uint8Array>,
): Promise<void> {
  const { conversation, turn, pacer } = answering
  const decoder = new TextDecoder()
  const buffer = { text: '' }
  let closing: Promise<typeof END> | null = null
  for (;;) {
    const next = reader.read().catch(() => END)
    const { done, value } = await turn.step(closing ? Promise.race([next, closing]) : next)
    if (done) break
    conversation.ports.voice.signal()
    buffer.text += decoder.decode(value, { stream: true })
    for (const payload of parseSseEvents(buffer)) {
      if (payload !== '[DONE]') {
        applyEvent(payload, answering)
        continue
      }
      pacer.finish()
      closing ??= pause(LAST_WORDS_MS).then(() => END)
    }
  }
  if (!closing) throw new IncompleteStreamError('The answer broke off.')
}

/** However the connection ends, only the mark tells whether the answer was complete. */
const END = { done: true, value: undefined } as const
