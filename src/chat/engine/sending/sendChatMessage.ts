import type { AnswerContext } from '../answer/answerEvents.ts'
import { completeAnswerFromHistory } from '../answer/completeAnswerFromHistory.ts'
import { createStreamPacer } from '../answer/createStreamPacer.ts'
import { startProgressPolling } from '../answer/progress.ts'
import { receiveAnswerStream } from '../answer/receiveAnswerStream.ts'
import { receiveJsonAnswer } from '../answer/receiveJsonAnswer.ts'
import type { SendInput, Sending } from '../contract.ts'
import type { Conversation } from '../conversation.ts'
import { reloadThreadTitle } from '../history/title.ts'
import { finishTurn } from './finishTurn.ts'
import { postTurnMessage } from './postTurnMessage.ts'
import { recoverAnswerOrFail } from './recoverAnswerOrFail.ts'
import { trackMessageDelivery } from './trackMessageDelivery.ts'
import { isAnswered, Turn } from './turn.ts'
import { validateAndStartTurn } from './validateAndStartTurn.ts'

/** Sends a message and adds its answer to the list. */
export function sendChatMessage(conversation: Conversation, input: SendInput): Sending {
  const admission = validateAndStartTurn(conversation, input)
  return {
    accepted: admission.then((turnOrReason) =>
      turnOrReason instanceof Turn ? true : turnOrReason,
    ),
    done: admission.then((turnOrReason) =>
      turnOrReason instanceof Turn ? sendMessageAndHandleAnswer(conversation, turnOrReason) : false,
    ),
  }
}

/** Returns false if sending the message or its answer has failed. */
async function sendMessageAndHandleAnswer(
  conversation: Conversation,
  turn: Turn,
): Promise<boolean> {
  const { voice } = conversation.ports
  const shouldReadAloud = () => !turn.isOver && voice.isOn()
  const context = { conversation, turn, pacer: createStreamPacer(voice.feed, shouldReadAloud) }
  const finishProgress = startProgressPolling(conversation, turn)
  const page = showTextWhenPageHides(turn)
  try {
    await postMessageAndReceiveAnswer(context, finishProgress)
  } catch (error) {
    // If the turn is over, this isn't a failure: the user has stopped the answer, for example.
    if (!turn.isOver) await recoverAnswerOrFail(conversation, turn, error, page.wasHidden)
  }
  if (turn.input.files?.length) conversation.ports.reloadFiles()
  // Set by `finishTurn`, which may also have been called from outside, for example by "Stop".
  const { outcome } = turn
  // A recovered answer already comes from the history.
  if (outcome === 'answered') void completeAnswerFromHistory(conversation, turn)
  if (isAnswered(outcome)) await reloadThreadTitle(conversation)
  return outcome !== 'failed'
}

/** Rejects as soon as the turn ends early, for example because the user clicks "Stop". */
async function postMessageAndReceiveAnswer(
  context: AnswerContext,
  finishProgress: () => Promise<void>,
): Promise<void> {
  const { conversation, turn } = context
  const delivery = postTurnMessage(conversation, turn)
  void trackMessageDelivery(conversation, turn, delivery)
  const response = await turn.waitWhileActive(delivery)
  const isJson = response.headers.get('content-type')?.includes('application/json')
  await (isJson ? receiveJsonAnswer(context, response) : receiveAnswerStream(context, response))
  // The last progress steps may not have been loaded yet.
  await turn.waitWhileActive(finishProgress())
  await turn.waitWhileActive(turn.answer.waitUntilAllShown())
  finishTurn(conversation, turn, 'answered')
}

/**
 * Displays waiting text at once when the page is hidden, because hidden pages get no animation
 * frames. In the returned object, `wasHidden` is whether that has happened during the turn. Phones
 * then close the page's connections.
 */
function showTextWhenPageHides(turn: Turn): { readonly wasHidden: boolean } {
  const page = { wasHidden: false }
  const handleVisibilityChange = () => {
    if (!document.hidden) return
    page.wasHidden = true
    turn.answer.showAll()
  }
  globalThis.document?.addEventListener('visibilitychange', handleVisibilityChange, {
    signal: turn.activeSignal,
  })
  return page
}
