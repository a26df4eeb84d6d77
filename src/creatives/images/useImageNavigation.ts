import { useState } from 'react'
import type { FileRecord } from '../../files/index.ts'
import { confirmAction } from '../../kit/ui/index.ts'
import { getErrorMessage } from '../../lib/getErrorMessage.ts'
import { useStudio } from '../panel/useStudio.ts'
import { loadImageRevisions, newImageBrief } from './images.ts'
import { mergeRevisionIntoBrief } from './mergeRevisionIntoBrief.ts'
import { buildNewImageWork, readStoredImageWork, type ImageWork } from './storedWork.ts'
import type { ImageEditor } from './useImageEditor.ts'

interface ImageNavigationOptions {
  /** Whether the current picture can't be replaced now. */
  isLocked: boolean
  /** Called after a new picture has replaced the current one. */
  onNewImage: () => void
}

/**
 * Switches between the list of images and the workspace, in which the user generates a picture.
 * Only one picture can be in the workspace, so a new one replaces it.
 */
export function useImageNavigation(
  { getLatestWork, updateAndStore, showMessages, clearMessages }: ImageEditor,
  { isLocked, onNewImage }: ImageNavigationOptions,
) {
  const { scope } = useStudio()
  const [isWorkspaceOpen, setWorkspaceOpen] = useState(() => readStoredImageWork(scope) !== null)

  /**
   * Discards the current picture's brief and starts a new one. Returns false if the user wants to
   * keep the current brief, or if it is locked.
   */
  function startNewImage(initialWork: Partial<ImageWork> = {}): boolean {
    if (isLocked) return false
    // Open the workspace even if the user wants to keep the current brief, to show what is unsaved.
    setWorkspaceOpen(true)
    if (getLatestWork().dirty && !confirmAction('Discard the unsaved image brief?')) return false
    updateAndStore({ ...buildNewImageWork(), ...initialWork })
    clearMessages()
    onNewImage()
    return true
  }

  /**
   * Starts a new picture that is based on an existing one. The brief of the existing picture is
   * loaded in the background.
   */
  async function reviseImage({ id, title, name }: FileRecord) {
    const displayName = title || name
    const reference = { id, name: displayName, role: 'Previous revision' as const }
    const briefBeforeLoading = { ...newImageBrief(), title: displayName, references: [reference] }
    if (!startNewImage({ brief: briefBeforeLoading, previewFileId: id })) return
    const { sessionId: startedSessionId } = getLatestWork()
    try {
      const [revision] = await loadImageRevisions({ file_id: id })
      const { sessionId, brief: currentBrief } = getLatestWork()
      // Ignore the response if the user has started another picture in the meantime.
      if (!revision || sessionId !== startedSessionId) return
      updateAndStore({
        sessionId: revision.session_id || sessionId,
        brief: mergeRevisionIntoBrief(revision, briefBeforeLoading, currentBrief),
      })
    } catch (failure) {
      showMessages({ error: getErrorMessage(failure) })
    }
  }

  return {
    isWorkspaceOpen,
    startNewImage: () => void startNewImage(),
    reviseImage: (file: FileRecord) => void reviseImage(file),
    closeWorkspace: () => setWorkspaceOpen(false),
  }
}
