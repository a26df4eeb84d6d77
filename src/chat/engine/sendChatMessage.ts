import { RequestError } from '../../lib/http.ts'
import { admit } from './admission.ts'
import { applyEvent, applyUiEvents, type Answering } from './answerEvents.ts'
import { finishTurn } from './bubbles.ts'
import type { SendInput, Sending } from './contract.ts'
import type { Conversation } from './conversation.ts'
import { parseSseEvents } from './events.ts'
import { failTurn } from './failure.ts'
import { postTurn } from './postTurn.ts'
import { followProgress } from './progress.ts'
import { isFields, textOf, type Fields } from './read.ts'
import { createStreamPacer } from './speechPacer.ts'
import { showAnswer } from './steps.ts'
import { refreshTitle } from './title.ts'
import { Turn } from './turn.ts'

/** Carries a message to the service, and its answer into the list. */
export function sendChatMessage(conversation: Conversation, input: SendInput): Sending {
  const admission = admit(conversation, input)
  return {
    accepted: admission.then((turn) => (turn instanceof Turn ? true : turn)),
    done: admission.then((turn) => (turn instanceof Turn ? run(conversation, turn) : undefined)),
  }
}

async function run(conversation: Conversation, turn: Turn): Promise<void> {
  const { ports } = conversation
  const isSpoken = () => !turn.isOver && ports.voice.isOn()
  const answering = { conversation, turn, pacer: createStreamPacer(ports.voice.feed, isSpoken) }
  const finishPolling = followProgress(conversation, turn)
  try {
    const response = await turn.step(postTurn(conversation, turn))
    const isWhole = response.headers.get('content-type')?.includes('application/json')
    await (isWhole ? takeWhole(answering, response) : takeStream(answering, response))
    turn.phase = 'revealing'
    await turn.step(finishPolling())
    await turn.step(turn.answer.allShown())
    finishTurn(conversation, turn, 'answered')
    await refreshTitle(conversation)
  } catch (error) {
    await finishPolling()
    if (turn.isOver) return
    if (isSignedOut(error)) ports.goToSignIn()
    else failTurn(conversation, turn, error)
  }
}

/** An answer in one piece: a JSON object. */
async function takeWhole(answering: Answering, response: Response): Promise<void> {
  const { conversation, turn } = answering
  const { voice, background } = conversation.ports
  const reply = (await turn.step(response.json())) as Fields
  const text = textOf(reply['response'])
  if (isFields(reply['tool_meta'])) turn.meta = reply['tool_meta']
  applyUiEvents(reply['ui_events'], answering)
  if (isQueuedMedia(reply)) background.track('media', { ...reply, after_message_id: 0 })
  turn.isAnsweredByPerson = Boolean(reply['human_message'])
  if (turn.isAnsweredByPerson) return
  showAnswer(conversation, turn)
  turn.answer.replace(text)
  if (voice.isOn() && text) voice.feed(text, true)
  else voice.fail('No voice answer was returned. Continue in text to check the result.')
}

const isQueuedMedia = ({ status, operation_uuid: operation, ui_events: events }: Fields) =>
  status === 'queued' &&
  Boolean(operation) &&
  !(
    Array.isArray(events) &&
    events.some((event) => event?.type === 'web_research_background_queued')
  )

/** An answer in pieces: a stream of events that ends with a mark of its own. */
async function takeStream(answering: Answering, response: Response): Promise<void> {
  const { conversation, turn, pacer } = answering
  if (!response.body) throw new Error('No response body')
  turn.phase = 'streaming'
  showAnswer(conversation, turn)
  const reader = response.body.getReader()
  const decoder = new TextDecoder()
  const buffer = { text: '' }
  let isComplete = false
  for (;;) {
    const { done, value } = await turn.step(reader.read().catch(brokenOff))
    if (done) break
    conversation.ports.voice.signal()
    buffer.text += decoder.decode(value, { stream: true })
    for (const payload of parseSseEvents(buffer))
      if (payload === '[DONE]') {
        isComplete = true
        pacer.finish()
      } else applyEvent(payload, answering)
  }
  if (!isComplete) throw new IncompleteStreamError()
}

/** The end of the connection: whether the answer was complete by then is told by its mark. */
const brokenOff = () => ({ done: true, value: undefined }) as const

class IncompleteStreamError extends Error {
  override name = 'IncompleteStreamError'
}

const isSignedOut = (error: unknown) =>
  error instanceof RequestError && (error.status === 401 || error.status === 419)
