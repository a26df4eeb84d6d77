import { useEffect, useEffectEvent } from 'react'
import { onAppEvent } from '../../lib/events.ts'
import type { ChatStore } from '../engine/contract.ts'
import { useChatState, useChatStore } from '../useChatState.tsx'
import { canReviewDocuments } from './canReviewDocuments.ts'
import { useComposerStore } from './useComposer.ts'

/**
 * Handles what other parts of the app ask the composer to do, such as inserting a text or opening
 * the file dialog.
 */
export function useExternalComposerRequests(openFileDialog: () => void): void {
  const chat = useChatStore()
  const composer = useComposerStore()
  const pendingInput = useChatState((state) => state.pendingInput)
  const returnedInputs = useChatState((state) => state.returnedInputs)

  useEffect(() => {
    const input = pendingInput && chat.takePendingInput()
    if (!input) return
    composer.insertInput(input)
    composer.focusTextField()
  }, [chat, composer, pendingInput])

  useEffect(() => {
    if (returnedInputs.length > 0) composer.restoreUnsentInputs(chat.takeReturnedInputs())
  }, [chat, composer, returnedInputs])

  const startFileAction = useEffectEvent((action: string | undefined) => {
    if (action === 'full_review' && !canReviewDocuments()) return
    closeFolderView(chat)
    if (composer.startFileAction(action)) openFileDialog()
  })
  useEffect(() => {
    const cleanups = [
      onAppEvent('quorvin:select-web-search', () =>
        composer.selectQuickAction('web_search', 'Search the web for: '),
      ),
      onAppEvent('quorvin:select-deep-research', () => composer.selectQuickAction('deep_research')),
      onAppEvent('quorvin:dashboard-file-action', ({ mode }) => startFileAction(mode)),
      onAppEvent('quorvin:native-attachments', () => {
        closeFolderView(chat)
        composer.attachFilesFromPhone()
      }),
    ]
    return () => cleanups.forEach((stop) => stop())
  }, [chat, composer])
}

/** Closes the page of a folder, because it is displayed instead of the composer. */
function closeFolderView(chat: ChatStore) {
  if (chat.getState().view === 'folder') chat.closeView()
}
