/*
 * Hands `goToChat` a callback that opens the thread and returns nothing.
 */
import { goToChat } from './goToChat.ts'
import type { App } from '../state/app.ts'

export const openThread = (app: App, threadId: number): void =>
  goToChat(app, () => void app.chat.open(threadId))
