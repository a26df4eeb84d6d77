import { createContext, useContext, useSyncExternalStore, type ReactNode } from 'react'
import type { ChatState, ChatStore } from './engine/contract.ts'

const ChatContext = createContext<ChatStore | null>(null)

/** Gives the components below it the page's conversation, as `createChatEngine` made it. */
export function ChatProvider({ chat, children }: { chat: ChatStore; children: ReactNode }) {
  return <ChatContext value={chat}>{children}</ChatContext>
}

/** The conversation itself: to act on it, or to read it inside callbacks. */
export function useChatStore(): ChatStore {
  const chat = useContext(ChatContext)
  if (!chat) throw new Error('Put a ChatProvider around this component.')
  return chat
}

/** A part of the conversation's state; the component renders again when this part changes. */
export function useChat<Part>(select: (state: ChatState) => Part): Part {
  const chat = useChatStore()
  return useSyncExternalStore(chat.subscribe, () => select(chat.getState()))
}
