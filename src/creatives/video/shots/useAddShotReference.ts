import type { Action } from '../../../kit/data/index.ts'
import { useVideoStudio } from '../useVideo.ts'
import { changeEditedShot } from './changeEdits.ts'
import { getChangesToAddOrReplaceReference, getShotReferenceError } from './shotReferences.ts'
import { uploadFileForMovie } from './uploadFileForMovie.ts'
import { useStateUntilEditChanges } from './useEdits.ts'

interface AddShotReferenceOptions {
  uploadAction: Action
  /** Called when the file is a reference of the shot, even if it already was one before. */
  onAdded: () => void
}

/** Adds pictures and videos as references to the edited shot, if they are suitable. */
export function useAddShotReference({ uploadAction, onAdded }: AddShotReferenceOptions) {
  const studio = useVideoStudio()
  const [referenceError, setReferenceError] = useStateUntilEditChanges<string>()

  function addShotReference(file: { id: number; mime: string }) {
    const { shotEdit, stillPreview } = studio.getState()
    if (!shotEdit) return
    // While a still preview is being generated, the controls are disabled. But an earlier upload can
    // still end, if the user has left this tab and come back in the meantime.
    const error = stillPreview?.pendingSince
      ? 'Wait for the draft frame before changing references.'
      : getShotReferenceError(shotEdit.current, file)
    setReferenceError(error)
    if (error) return
    const changes = getChangesToAddOrReplaceReference(shotEdit.current, file)
    const isAlreadySelected = Object.keys(changes).length === 0
    if (!isAlreadySelected) changeEditedShot(studio, changes)
    onAdded()
  }

  function uploadShotReference(file: File) {
    setReferenceError(null)
    // This object stays the same until the user opens another shot.
    const openedShot = studio.getState().shotEdit?.original
    void uploadAction.run('upload', file.name, async () => {
      const stored = await uploadFileForMovie(studio, file, { kinds: ['image', 'video'] })
      // Don't add the file if the user has opened another shot during the upload. It is still
      // available in My Files.
      if (studio.getState().shotEdit?.original === openedShot) addShotReference(stored)
    })
  }

  return {
    addShotReference,
    uploadShotReference,
    /** Why the last file couldn't be added. */
    referenceError,
    clearReferenceError: () => setReferenceError(null),
  }
}
