import { LIMITS } from '../document/limits.ts'
import type { CreativeDocument } from '../document/records.ts'

const SUFFIX = ' copy'

/** Returns a copy of a design's document, with "copy" in its title. */
export const copyDocumentWithNewTitle = (document: CreativeDocument): CreativeDocument => ({
  ...document,
  title: document.title.slice(0, LIMITS.title - SUFFIX.length) + SUFFIX,
})
