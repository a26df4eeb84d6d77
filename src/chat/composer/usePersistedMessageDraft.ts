import { useEffect } from 'react'
import { warnBeforeUnload } from '../../kit/context/index.ts'
import { createTextStoreForUser } from '../../lib/storedText.ts'
import { useVoiceStore } from '../voice/useVoice.ts'
import { getUserTextAndStashedDraft } from './state/stash.ts'
import { useComposerStore } from './useComposer.ts'

const storedDraft = createTextStoreForUser('quorvin_typed_text')

/**
 * Saves the draft when the page is hidden or closed, and restores it when the page loads again. On
 * phones, tapping a notification reloads the page, and the browser may discard a hidden page
 * without firing an event.
 */
export function usePersistedMessageDraft(): void {
  const composer = useComposerStore()
  const voice = useVoiceStore()
  useEffect(() => {
    const saveDraft = () => storedDraft.save(getUserTextAndStashedDraft(composer.getState()))
    // If a follow-up is delivered while the page is hidden, its text is removed from the composer.
    // Save the draft again, so that this text isn't restored later.
    const unsubscribe = composer.subscribe(() => {
      if (document.hidden) saveDraft()
    })
    const handleVisibilityChange = () => (document.hidden ? saveDraft() : storedDraft.save(''))
    composer.onTypedChange(storedDraft.take() ?? '')
    window.addEventListener('pagehide', saveDraft)
    document.addEventListener('visibilitychange', handleVisibilityChange)
    return () => {
      unsubscribe()
      window.removeEventListener('pagehide', saveDraft)
      document.removeEventListener('visibilitychange', handleVisibilityChange)
    }
  }, [composer])
  // Attached files and speech input can't be saved, so warn before the page closes.
  useEffect(
    () =>
      warnBeforeUnload(() => {
        const { files, stashedFilesAndMode } = composer.getState()
        const allFiles = [...files, ...(stashedFilesAndMode?.files ?? [])]
        return allFiles.length > 0 || voice.getState().input !== 'idle'
      }),
    [composer, voice],
  )
}
