import type { DesignElement, ImageElement } from '../../../document/records.ts'
import type { StudioCore } from '../../../panel/createStudioCore.ts'
import { focusCanvas } from '../../canvas/focusCanvas.ts'
import type { OpenDesign, SavedDesign } from '../../session/designState.ts'
import { changeObjects, getCurrentPage } from '../../session/objects.ts'

/** The original of a generated picture, as it was on the page when the user requested the edit. */
export interface ReplacementTarget {
  pageIndex: number
  objectId: string
  fileId: ImageElement['file_id']
  name: string
  /**
   * ID of the design that contains the original picture. The generated picture can only replace it
   * while this design is open and still has the same `revision`.
   */
  designId: number | undefined
  revision: number | undefined
}

export const createReplacementTarget = (
  { page, saved }: OpenDesign,
  { id, name, file_id }: ImageElement,
): ReplacementTarget => ({
  pageIndex: page,
  objectId: id,
  fileId: file_id,
  name,
  designId: saved?.id,
  revision: saved?.revision,
})

/**
 * Returns whether the generated picture can replace the original one on the page. The original must
 * not have changed since the request.
 */
export function canReplaceTargetPicture(state: OpenDesign, target: ReplacementTarget): boolean {
  const object = getCurrentPage(state)?.elements.find(({ id }) => id === target.objectId)
  const isSame = object?.type === 'image' && object.file_id === target.fileId && !object.locked
  const { id, revision } = state.saved ?? {}
  return (
    isSame &&
    state.page === target.pageIndex &&
    id === target.designId &&
    revision === target.revision
  )
}

/**
 * Call this after a save, so that a generated picture can still replace the original one. That is
 * only possible in the revision for which the target was set, so this updates that revision.
 */
export function keepArtworkTargetAfterSave(
  { artwork, design }: StudioCore,
  previouslySaved: SavedDesign | null,
): void {
  const { target } = artwork.getState()
  const { saved } = design.getState()
  const wasValidBeforeSave =
    target?.designId === previouslySaved?.id && target?.revision === previouslySaved?.revision
  if (target && wasValidBeforeSave)
    artwork.setState({ target: { ...target, designId: saved?.id, revision: saved?.revision } })
}

/** Replaces the original picture with the generated one. */
export function replaceWithGeneratedArtwork({ artwork, design, isBusy, toast }: StudioCore): void {
  const { resultFileId, target } = artwork.getState()
  if (!resultFileId || !target || isBusy()) return
  if (!canReplaceTargetPicture(design.getState(), target)) return
  const replaceFile = (object: DesignElement): DesignElement => {
    if (object.type !== 'image') return object
    const { image: _previousImage, ...otherFields } = object
    return { ...otherFields, file_id: resultFileId }
  }
  changeObjects(design, replaceFile, { ids: [target.objectId] })
  design.select([target.objectId])
  artwork.setState({ target: null })
  design.showSection('Design')
  toast(
    'Image replaced. Position, size and styling were kept. Save when you are ready; Undo restores the previous image.',
  )
  focusCanvas()
}
