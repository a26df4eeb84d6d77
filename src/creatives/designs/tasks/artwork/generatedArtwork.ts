import { LIMITS } from '../../../document/limits.ts'
import type { DesignElement, ImageElement } from '../../../document/records.ts'
import type { StudioCore } from '../../../panel/createStudioCore.ts'
import { focusCanvas } from '../../canvas/focusCanvas.ts'
import type { OpenDesign, SavedDesign } from '../../session/designState.ts'
import { buildImageObject } from '../../session/newObjects.ts'
import { changeObjects, getCurrentPage, insertAndSelectObjects } from '../../session/objects.ts'

/** The original of a generated picture, as it was on the page when the user requested the edit. */
export interface PictureToReplace {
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

export const describePictureToReplace = (
  { page, saved }: OpenDesign,
  { id, name, file_id }: ImageElement,
): PictureToReplace => ({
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
export function canReplacePicture(state: OpenDesign, picture: PictureToReplace): boolean {
  const object = getCurrentPage(state)?.elements.find(({ id }) => id === picture.objectId)
  const isUnchanged =
    object?.type === 'image' && object.file_id === picture.fileId && !object.locked
  return isUnchanged && state.page === picture.pageIndex && isInVersion(picture, state.saved)
}

const isInVersion = ({ designId, revision }: PictureToReplace, saved: SavedDesign | null) =>
  designId === saved?.id && revision === saved?.revision

/**
 * Moves the original picture to the new revision after a save. Otherwise, the generated picture
 * could no longer replace it.
 */
export function updatePictureToReplaceAfterSave(
  { artwork, design }: StudioCore,
  previouslySaved: SavedDesign | null,
): void {
  const { pictureToReplace } = artwork.getState()
  if (!pictureToReplace || !isInVersion(pictureToReplace, previouslySaved)) return
  const { saved } = design.getState()
  artwork.setState({
    pictureToReplace: { ...pictureToReplace, designId: saved?.id, revision: saved?.revision },
  })
}

/** Replaces the original picture with the generated one. */
export function replaceWithGeneratedArtwork({ artwork, design, isBusy, toast }: StudioCore): void {
  const { resultFileId, pictureToReplace } = artwork.getState()
  if (!resultFileId || !pictureToReplace || isBusy()) return
  if (!canReplacePicture(design.getState(), pictureToReplace)) return
  const replaceFile = (object: DesignElement): DesignElement => {
    if (object.type !== 'image') return object
    const { image: _previousImage, ...otherFields } = object
    return { ...otherFields, file_id: resultFileId }
  }
  changeObjects(design, replaceFile, { ids: [pictureToReplace.objectId] })
  design.select([pictureToReplace.objectId])
  artwork.setState({ pictureToReplace: null })
  design.showSection('Design')
  toast(
    'Image replaced. Position, size and styling were kept. Save when you are ready; Undo restores the previous image.',
  )
  focusCanvas()
}

/** Adds the generated picture to the page as a new object. */
export function addGeneratedArtwork({ artwork, design }: StudioCore): void {
  const { resultFileId } = artwork.getState()
  const state = design.getState()
  const page = getCurrentPage(state)
  if (!resultFileId || !page || state.readOnly || hasReachedObjectLimit(state)) return
  insertAndSelectObjects(design, [
    buildImageObject(page, state.document?.brand, { id: resultFileId, name: 'Generated artwork' }),
  ])
  design.showSection('Design')
  focusCanvas()
}

export const hasReachedObjectLimit = (state: OpenDesign): boolean =>
  (getCurrentPage(state)?.elements.length ?? 0) >= LIMITS.elements
