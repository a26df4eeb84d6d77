import { getPages } from './pages.ts'
import type { CreativeDocument } from './records.ts'

/** Removes the links of a clickable prototype that belonged to deleted objects. */
export function prunePrototypeLinks(
  before: CreativeDocument,
  after: CreativeDocument,
): CreativeDocument {
  const { prototype } = after
  if (!prototype) return after
  const [pagesBefore, pagesAfter] = [getPages(before), getPages(after)]
  const links = prototype.links.filter(({ page, object_id }) => {
    const containsLinkedObject = (pages: typeof pagesBefore) =>
      pages[page]?.elements.some(({ id }) => id === object_id)
    return !containsLinkedObject(pagesBefore) || containsLinkedObject(pagesAfter) !== false
  })
  if (links.length === prototype.links.length) return after
  return { ...after, prototype: { ...prototype, links } }
}
