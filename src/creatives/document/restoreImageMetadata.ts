import { mapPages, getPages } from './pages.ts'
import type { CreativeDocument, ElementImage } from './records.ts'

/**
 * Adds the image data of pictures to a draft that was stored in the browser. Stored drafts don't
 * include it, so it is copied from the saved design.
 */
export function restoreImageMetadata(
  draft: CreativeDocument,
  saved: CreativeDocument,
): CreativeDocument {
  const images = new Map<number, ElementImage>()
  for (const { elements } of getPages(saved))
    for (const object of elements)
      if (object.type === 'image' && object.file_id && object.image)
        images.set(object.file_id, object.image)
  return mapPages(draft, (page) => ({
    ...page,
    elements: page.elements.map((object) => {
      const image =
        object.type === 'image' && !object.image ? images.get(object.file_id ?? 0) : undefined
      return image ? { ...object, image } : object
    }),
  }))
}
