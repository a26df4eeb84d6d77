import { LIMITS } from '../../document/limits.ts'
import type { DesignElement, DesignPage, ImageElement } from '../../document/records.ts'
import { focusCanvas } from '../canvas/focusCanvas.ts'
import type { StudioCore } from '../../panel/createStudioCore.ts'
import { convertToPicture, convertToShape } from './convertObjectType.ts'
import type { DesignSession } from './createDesignSession.ts'
import { buildImageObject } from './newObjects.ts'
import { insertAndSelectObjects, changePage, getCurrentPage } from './objects.ts'

/**
 * The object whose content the chosen picture will replace, as it was when the artwork library was
 * opened.
 */
export type ArtworkTarget = Pick<DesignElement, 'id' | 'name' | 'type'> & {
  file_id: number | null
}

/**
 * Opens the artwork library. The chosen picture is added to the page, or replaces the content of
 * `object`.
 */
export function openArtworkPicker(design: DesignSession, object?: DesignElement): void {
  design.endGesture()
  design.setArtworkPicker(object ? { target: createArtworkTarget(object) } : { target: null })
}

const createArtworkTarget = (object: DesignElement): ArtworkTarget => ({
  id: object.id,
  name: object.name,
  type: object.type,
  file_id: getPictureFileId(object),
})

/** Returns the ID of the file that a picture shows. Null for other objects. */
const getPictureFileId = (object: DesignElement) =>
  (object.type === 'image' && object.file_id) || null

/**
 * Adds the picture that was chosen in the artwork library to the page, or replaces the content of
 * the object it was chosen for. If that isn't possible, throws an error that the library shows.
 */
export function placeLibraryArtwork(
  { design, isBusy, toast }: StudioCore,
  file: { id: number; name?: string | undefined },
): void {
  const state = design.getState()
  const page = getCurrentPage(state)
  if (!page || !state.document || state.readOnly || isBusy())
    throw new Error(
      'Finish the current action before adding artwork. Your file remains in the library.',
    )
  const target = state.artworkPicker?.target
  if (!target && page.elements.length >= LIMITS.elements)
    throw new Error(
      `This page already has ${LIMITS.elements} objects. Remove an object or add a page first.`,
    )
  if (target) fillTargetWithPicture({ design, toast }, page, target, file.id)
  else insertAndSelectObjects(design, [buildImageObject(page, state.document.brand, file)])
  design.setArtworkPicker(null)
  design.showSection('Design')
  focusCanvas()
}

function fillTargetWithPicture(
  { design, toast }: Pick<StudioCore, 'design' | 'toast'>,
  page: DesignPage,
  target: ArtworkTarget,
  fileId: number,
): void {
  const object = page.elements.find(({ id }) => id === target.id)
  if (!object || !isSameContent(object, target) || object.locked)
    throw new Error(
      'The selected image changed or is protected. Close this picker and choose the image again.',
    )
  const picture = convertToPicture(object, fileId)
  changePage(design, ({ elements, ...rest }) => ({
    ...rest,
    elements: elements.map((each) => (each === object ? picture : each)),
  }))
  design.select([object.id])
  toast(
    object.type === 'image'
      ? 'Picture replaced. Position, size and styling were kept. Undo restores the previous picture.'
      : 'Picture fills the shape. Adjust its position and zoom in Object. Undo restores the color.',
  )
}

/** Returns whether the object still has the content that it had when the library was opened. */
const isSameContent = (object: DesignElement, target: ArtworkTarget): boolean =>
  object.type === target.type && getPictureFileId(object) === target.file_id

/** Removes a picture from the page. Its file stays in the library. */
export function removeArtworkFromPage({ design, toast }: StudioCore, { id }: DesignElement): void {
  if (design.getState().readOnly) return
  changePage(design, ({ elements, ...page }) => ({
    ...page,
    // Locked pictures can't be removed.
    elements: elements.filter((each) => each.id !== id || each.locked),
  }))
  toast('Removed from this page. The original file remains in your library. Undo restores it.')
}

/** Replaces a picture with a plain shape in the object's fill color. */
export function replacePictureWithShape(
  { design, toast }: StudioCore,
  picture: ImageElement,
): void {
  if (design.getState().readOnly || picture.locked) return
  const shape = convertToShape(picture)
  changePage(design, ({ elements, ...page }) => ({
    ...page,
    elements: elements.map((each) => (each.id === picture.id ? shape : each)),
  }))
  toast('Color fill restored. The image remains in My Files.')
}
