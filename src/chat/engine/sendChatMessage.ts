import { RequestError } from '../../lib/http.ts'
import { admit } from './admission.ts'
import { finishTurn } from './bubbles.ts'
import type { SendInput, Sending } from './contract.ts'
import type { Conversation } from './conversation.ts'
import { failTurn } from './failure.ts'
import { postTurn } from './postTurn.ts'
import { followProgress } from './progress.ts'
import { createStreamPacer } from './speechPacer.ts'
import { takeStream } from './takeStream.ts'
import { takeWhole } from './takeWhole.ts'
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
  const isHeard = () => !turn.isOver && ports.voice.isOn()
  const answering = { conversation, turn, pacer: createStreamPacer(ports.voice.feed, isHeard) }
  const finishProgress = followProgress(conversation, turn)
  try {
    const response = await turn.step(postTurn(conversation, turn))
    const isWhole = response.headers.get('content-type')?.includes('application/json')
    await (isWhole ? takeWhole(answering, response) : takeStream(answering, response))
    turn.phase = 'revealing'
    await turn.step(finishProgress())
    await turn.step(turn.answer.allShown())
    finishTurn(conversation, turn, 'answered')
    await refreshTitle(conversation)
  } catch (error) {
    if (!turn.isPosted) ports.drafts.cancel(turn.input.files ?? [])
    await finishProgress()
    if (turn.isOver) return
    if (isSignedOut(error)) return ports.goToSignIn()
    ports.voice.disconnected()
    failTurn(conversation, turn, error)
  }
}

const isSignedOut = (error: unknown) =>
  error instanceof RequestError && (error.status === 401 || error.status === 419)
