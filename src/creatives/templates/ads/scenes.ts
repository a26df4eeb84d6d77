import { newCreativeDocument } from '../../document/pages.ts'
import type { CreativeDocument, DesignPage } from '../../document/records.ts'

/** A photo of the user's, by its id in My Files. */
export interface AdPhoto {
  id: number
  name: string
}

export const MOST_PHOTOS = 6

/** What a document is made of whose pages are scenes. */
export const inScenes = (
  [first, ...pages]: readonly DesignPage[],
  rest: Pick<CreativeDocument, 'title' | 'motion' | 'brief' | 'notes'>,
): CreativeDocument => ({ ...newCreativeDocument(), ...first!, pages, ...rest })
