import { useState } from 'react'
import type { FileRecord } from '../../files/index.ts'
import { confirmAction } from '../../kit/ui/index.ts'
import { getErrorMessage } from '../../lib/getErrorMessage.ts'
import { useStudio } from '../panel/useStudio.ts'
import { loadImageRevisions, newImageBrief } from './brief.ts'
import { mergeRevisionIntoBrief } from './mergeRevisionIntoBrief.ts'
import { buildNewImageWork, readStoredImageWork, type ImageWork } from './storedWork.ts'
import type { ImageWorkStore } from './useStoredImageWork.ts'

interface ImageWorkspaceOptions {
  /** Whether the current picture can't be replaced now. */
  isLocked: boolean
  /** Called after a new picture has replaced the current one. */
  onNewImage: () => void
  onError: (message: string) => void
}

/**
 * Opens and closes the workspace, in which the user generates a picture. While it is closed, the
 * list of images is displayed instead.
 */
export function useImageWorkspace(
  { getLatestWork, updateAndStore }: ImageWorkStore,
  { isLocked, onNewImage, onError }: ImageWorkspaceOptions,
) {
  const { scope } = useStudio()
  const [isWorkspaceOpen, setWorkspaceOpen] = useState(() => readStoredImageWork(scope) !== null)

  /**
   * Discards the current picture's brief and starts a new one. Returns false if the user wants to
   * keep the current brief, or if it is locked.
   */
  function startNewImage(initialWork: Partial<ImageWork> = {}): boolean {
    if (isLocked) return false
    // Also open it if the user wants to keep the current brief, to show what is unsaved.
    setWorkspaceOpen(true)
    if (getLatestWork().dirty && !confirmAction('Discard the unsaved image brief?')) return false
    updateAndStore({ ...buildNewImageWork(), ...initialWork })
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
    const initialBrief = { ...newImageBrief(), title: displayName, references: [reference] }
    if (!startNewImage({ brief: initialBrief, preview: id })) return
    const { session: startedSession } = getLatestWork()
    try {
      const [revision] = await loadImageRevisions({ file_id: id })
      const { session, brief } = getLatestWork()
      // Ignore the response if the user has started another picture in the meantime.
      if (!revision || session !== startedSession) return
      updateAndStore({
        session: revision.session_id || session,
        brief: mergeRevisionIntoBrief(revision, initialBrief, brief),
      })
    } catch (failure) {
      onError(getErrorMessage(failure))
    }
  }

  return {
    isWorkspaceOpen,
    startNewImage: () => void startNewImage(),
    reviseImage: (file: FileRecord) => void reviseImage(file),
    closeWorkspace: () => setWorkspaceOpen(false),
  }
}
