import { applyEvent, type Answering } from './answerEvents.ts'
import { parseSseEvents } from './events.ts'
import { showAnswer } from './steps.ts'

/** Takes an answer that comes in pieces: a stream of events, complete once its mark has come. */
export async function takeStream(answering: Answering, response: Response): Promise<void> {
  const { conversation, turn, pacer } = answering
  if (!response.body) throw new Error('No response body')
  turn.phase = 'streaming'
  showAnswer(conversation, turn)
  const reader = response.body.getReader()
  const decoder = new TextDecoder()
  const buffer = { text: '' }
  let isComplete = false
  for (;;) {
    const { done, value } = await turn.step(reader.read().catch(endOfConnection))
    if (done) break
    conversation.ports.voice.signal()
    buffer.text += decoder.decode(value, { stream: true })
    for (const payload of parseSseEvents(buffer)) {
      if (payload === '[DONE]') pacer.finish()
      else applyEvent(payload, answering)
      isComplete ||= payload === '[DONE]'
    }
  }
  if (!isComplete) throw new IncompleteStreamError('The answer broke off.')
}

/** However the connection ends, only the mark tells whether the answer was complete. */
const endOfConnection = () => ({ done: true, value: undefined }) as const

export class IncompleteStreamError extends Error {
  override name = 'IncompleteStreamError'
}
