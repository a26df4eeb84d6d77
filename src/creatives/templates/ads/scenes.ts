import { LIMITS } from '../../document/limits.ts'
import { newCreativeDocument } from '../../document/pages.ts'
import type { CreativeDocument, DesignPage, ImageElement } from '../../document/records.ts'
import { isMagazineAd, type AdTemplate } from './adTemplates.ts'

/** A photo that the user has chosen for an ad, with its ID in My Files. */
export interface AdPhoto {
  id: number
  name: string
}

export const MAX_PHOTOS = 6

/** Returns how many scenes an ad has: one for each photo, but at least three or four. */
export const getSceneCount = (template: AdTemplate, photos: readonly AdPhoto[]): number =>
  Math.max(isMagazineAd(template) ? 4 : 3, Math.min(MAX_PHOTOS, photos.length))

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

/**
 * Creates the document of an animated design from its scenes. Each scene is a page. The first page
 * is the document itself, and `pages` contains the others.
 */
export const buildDocumentFromPages = (
  [first, ...pages]: readonly DesignPage[],
  details: Pick<CreativeDocument, 'title' | 'motion' | 'brief' | 'notes'>,
): CreativeDocument => ({ ...newCreativeDocument(), ...first!, pages, ...details })
