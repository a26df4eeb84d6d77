import { LIMITS } from '../../document/limits.ts'
import { newCreativeDocument } from '../../document/pages.ts'
import type { CreativeDocument, DesignPage, ImageElement } from '../../document/records.ts'

/** A photo that the user has chosen for an ad, with its ID in My Files. */
export interface AdPhoto {
  id: number
  name: string
}

export const MAX_PHOTOS = 6

/**
 * Returns the properties of an object that displays a photo. The file name is shortened, because it
 * can be too long for the name of an object.
 */
export const getPhotoNameAndFileId = ({
  id,
  name,
}: AdPhoto): Pick<ImageElement, 'name' | 'file_id'> => ({
  name: name.slice(0, LIMITS.layerName),
  file_id: id,
})

/** Creates the document of an animated design from its scenes. Each scene is a page. */
export const buildDocumentFromPages = (
  [first, ...pages]: readonly DesignPage[],
  details: Pick<CreativeDocument, 'title' | 'motion' | 'brief' | 'notes'>,
): CreativeDocument => ({ ...newCreativeDocument(), ...first!, pages, ...details })
