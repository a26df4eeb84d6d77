import type { App } from '../state/app.ts'

export function openThread({ menus, chat }: App, threadId: number): void {
  menus.close()
  void chat.open(threadId)
}
