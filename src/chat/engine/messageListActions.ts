import type { StoreApi } from 'zustand/vanilla'
import type { ChatState } from './contract.ts'
import { revokeUnusedPreviewUrls } from './history/previews.ts'
import type { ChatMessage } from './records.ts'

/** Creates functions that change the displayed messages of the open conversation. */
export function createMessageListActions(store: StoreApi<ChatState>) {
  const updateMessages = (change: (messages: readonly ChatMessage[]) => readonly ChatMessage[]) =>
    store.setState(({ messages }) => ({ messages: change(messages) }))
  store.subscribe(({ messages }, { messages: previousMessages }) => {
    if (messages !== previousMessages) revokeUnusedPreviewUrls(previousMessages, messages)
  })

  return {
    appendMessages: (...added: ChatMessage[]) =>
      updateMessages((messages) => [...messages, ...added]),

    /** Removes a question and its answer from the list. */
    removeTurn: (requestId: string) =>
      updateMessages((messages) =>
        messages.filter((message) => message.clientRequestId !== requestId),
      ),

    removeMessage: (id: string) =>
      updateMessages((messages) => messages.filter((message) => message.id !== id)),

    /** Changes a displayed message. Does nothing if it's no longer in the list. */
    changeMessage: (id: string, getChanges: (message: ChatMessage) => Partial<ChatMessage>) =>
      updateMessages((messages) => {
        const index = messages.findIndex((message) => message.id === id)
        const message = messages[index]
        return message ? messages.with(index, { ...message, ...getChanges(message) }) : messages
      }),
  }
}
