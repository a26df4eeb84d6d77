import { pagesOf } from './pages.ts'
import type { CreativeDocument } from './records.ts'

/** Removes the prototype links of objects that were deleted. */
export function prunePrototypeLinks(
  before: CreativeDocument,
  after: CreativeDocument,
): CreativeDocument {
  const { prototype } = after
  if (!prototype) return after
  const [pagesBefore, pagesAfter] = [pagesOf(before), pagesOf(after)]
  const links = prototype.links.filter(({ page, object_id }) => {
    const has = (pages: typeof pagesBefore) =>
      pages[page]?.elements.some(({ id }) => id === object_id)
    return !has(pagesBefore) || has(pagesAfter) !== false
  })
  if (links.length === prototype.links.length) return after
  return { ...after, prototype: { ...prototype, links } }
}
