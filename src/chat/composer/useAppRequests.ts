import { useEffect, useEffectEvent } from 'react'
import { listen } from '../../lib/events.ts'
import type { ChatStore } from '../engine/contract.ts'
import { useChat, useChatStore } from '../useChat.tsx'
import { mayReview } from './mayReview.ts'
import { useComposerStore } from './useComposer.ts'

/** Handles requests from other parts of the app. */
export function useAppRequests(pickFiles: () => void): void {
  const chat = useChatStore()
  const composer = useComposerStore()
  const pending = useChat((state) => state.pendingInput)
  const returned = useChat((state) => state.returned)

  useEffect(() => {
    const input = pending && chat.takePendingInput()
    if (!input) return
    composer.insertInput(input)
    composer.focus()
  }, [chat, composer, pending])

  useEffect(() => {
    if (returned.length > 0) composer.returnInputs(chat.takeReturned())
  }, [chat, composer, returned])

  const startFileAction = useEffectEvent((action: string | undefined) => {
    if (action === 'full_review' && !mayReview()) return
    showField(chat)
    if (composer.startFileAction(action)) pickFiles()
  })
  useEffect(() => {
    const stops = [
      listen('quorvin:select-web-search', () =>
        composer.selectQuickAction('web_search', 'Search the web for: '),
      ),
      listen('quorvin:select-deep-research', () => composer.selectQuickAction('deep_research')),
      listen('quorvin:dashboard-file-action', ({ mode }) => startFileAction(mode)),
      listen('quorvin:native-attachments', () => {
        showField(chat)
        composer.attachNativeFiles()
      }),
    ]
    return () => stops.forEach((stop) => stop())
  }, [chat, composer])
}

/** Closes the page of a folder, which hides the composer. */
function showField(chat: ChatStore) {
  if (chat.getState().view === 'folder') chat.closeView()
}
