import { isSignedOut, RequestError } from '../../../lib/http.ts'
import { admit } from './admission.ts'
import type { Answering } from '../answer/answerEvents.ts'
import { finishTurn } from './bubbles.ts'
import type { SendInput, Sending } from '../contract.ts'
import type { Conversation } from '../conversation.ts'
import { failTurn, isAlreadyStarted, IncompleteStreamError, isConversationGone } from './failure.ts'
import { followDelivery } from './followDelivery.ts'
import { postTurn } from './postTurn.ts'
import { followProgress } from '../answer/progress.ts'
import { createStreamPacer } from '../answer/createStreamPacer.ts'
import { completeFromHistory, recoverResponseFromHistory } from '../answer/storedAnswer.ts'
import { receiveStream } from '../answer/receiveStream.ts'
import { receiveWhole } from '../answer/receiveWhole.ts'
import { markGone } from '../history/history.ts'
import { GONE } from '../localMessage.ts'
import { refreshTitle } from '../history/title.ts'
import { findOpenThread } from '../findOpenThread.ts'
import { isShared } from '../threads/threads.ts'
import { isUnanswered } from '../../../lib/retryIds.ts'
import { Turn } from './turn.ts'

/** Sends a message and adds its answer to the list. */
export function sendChatMessage(conversation: Conversation, input: SendInput): Sending {
  const admission = admit(conversation, input)
  return {
    accepted: admission.then((turn) => (turn instanceof Turn ? true : turn)),
    done: admission.then((turn) => (turn instanceof Turn ? run(conversation, turn) : false)),
  }
}

async function run(conversation: Conversation, turn: Turn): Promise<boolean> {
  const { voice } = conversation.ports
  const isHeard = () => !turn.isOver && voice.isOn()
  const answering = { conversation, turn, pacer: createStreamPacer(voice.feed, isHeard) }
  const finishProgress = followProgress(conversation, turn)
  const wasHidden = noticeHiding(turn)
  try {
    await answer(answering, finishProgress)
  } catch (error) {
    if (!turn.isOver) await recoverOrFail(conversation, turn, error, wasHidden())
  }
  if (turn.input.files?.length) conversation.ports.reloadFiles()
  if (turn.outcome === 'answered') void completeFromHistory(conversation, turn)
  if (turn.outcome === 'answered' || turn.outcome === 'recovered') await refreshTitle(conversation)
  return turn.outcome !== 'refused' && turn.outcome !== 'failed'
}

async function answer(answering: Answering, finishProgress: () => Promise<void>): Promise<void> {
  const { conversation, turn } = answering
  const delivery = postTurn(conversation, turn)
  void followDelivery(conversation, turn, delivery)
  const response = await turn.step(delivery)
  const isWhole = response.headers.get('content-type')?.includes('application/json')
  await (isWhole ? receiveWhole(answering, response) : receiveStream(answering, response))
  await turn.step(finishProgress())
  await turn.step(turn.answer.allShown())
  finishTurn(conversation, turn, 'answered')
}

async function recoverOrFail(
  conversation: Conversation,
  turn: Turn,
  error: unknown,
  wasHidden: boolean,
): Promise<void> {
  const { voice, followups, goToSignIn } = conversation.ports
  if (isSignedOut(error)) {
    voice.stop()
    failTurn(conversation, turn, error)
    return goToSignIn()
  }
  // A deleted conversation is no longer in the list of conversations, so `isShared` doesn't
  // recognize it.
  const wasGone = conversation.getState().messages.some(({ id }) => id === GONE)
  if (isConversationGone(turn, error, wasGone || isShared(findOpenThread(conversation)))) {
    voice.stop()
    finishTurn(conversation, turn, 'refused')
    conversation.removeTurn(turn.requestId)
    markGone(conversation)
    return conversation.returnToField(null)
  }
  voice.disconnected()
  const isRefused = error instanceof RequestError && error.kind === 'http'
  const isExpected =
    isAlreadyStarted(error) || error instanceof IncompleteStreamError || (wasHidden && !isRefused)
  if (turn.isPosted && (isExpected || isUnanswered(error))) {
    // If the answer was stopped in another tab or on another device, there is nothing to recover.
    const isStopped = (await followups.statusOf(turn.requestId)) === 'stopped'
    if (turn.isOver) return
    if (isStopped) {
      turn.isTaken = true
      voice.stop()
      finishTurn(conversation, turn, 'stopped')
      return completeFromHistory(conversation, turn)
    }
    const { threadId } = conversation.getState()
    console.warn(
      '[STREAM_RECOVERY] Stream ended before confirmed completion, attempting recovery',
      { threadId, error: String(error).slice(0, 200) },
    )
    if (await recoverResponseFromHistory(conversation, turn, isExpected))
      return voice.fail(RECOVERED)
    if (turn.isOver) return
    console.warn('[STREAM_RECOVERY] Recovery failed, falling through to error message')
  }
  failTurn(conversation, turn, error)
}

const RECOVERED =
  'Your response was recovered in chat. Continue in text, then use Read Aloud to hear it.'

/**
 * Phones close the connections of a hidden page, even before an answer has started. Hidden pages
 * also get no animation frames, so waiting text is displayed at once.
 */
function noticeHiding(turn: Turn): () => boolean {
  let wasHidden = false
  const notice = () => {
    if (!document.hidden) return
    wasHidden = true
    turn.answer.showAll()
  }
  globalThis.document?.addEventListener('visibilitychange', notice, { signal: turn.signal })
  return () => wasHidden
}
