import type { ChatStore } from '../../chat/index.ts'
import { emitAppEvent } from '../../lib/events.ts'
import type { App } from '../state/app.ts'

/**
 * Functions that open views other than panels and dialogs, by the name that the assistant uses for
 * the view.
 */
const VIEWS: Readonly<Record<string, (app: App) => void>> = {
  dashboard: ({ chat }) => runAfterAnswerIfChatUnchanged(chat, () => chat.startNew('dashboard')),
  models: ({ menus }) => menus.reveal('tools', 'right-settings'),
  prompt_library: () => emitAppEvent('quorvin:open-prompt-library'),
  workbench: ({ chat }) => chat.showSidePanel('workbench'),
}

/** Returns the function that opens the view, or undefined if there is no view with this name. */
export const findAssistantView = (name: string) =>
  Object.hasOwn(VIEWS, name) ? VIEWS[name] : undefined

/**
 * Calls `callback` when the current answer has ended, because leaving the conversation would
 * interrupt it. Doesn't call it if the user has sent another message in the meantime.
 */
function runAfterAnswerIfChatUnchanged(chat: ChatStore, callback: () => void) {
  const getLastUserMessageKey = () => {
    const { threadId, messages } = chat.getState()
    return `${threadId}: ${messages.findLast(({ role }) => role === 'user')?.id}`
  }
  const questionKey = getLastUserMessageKey()
  const unsubscribe = chat.subscribe(runCallbackIfAnswerEnded)
  runCallbackIfAnswerEnded()

  function runCallbackIfAnswerEnded() {
    const isUnchanged = getLastUserMessageKey() === questionKey
    if (isUnchanged && chat.getState().isSending) return
    unsubscribe()
    if (isUnchanged) callback()
  }
}
