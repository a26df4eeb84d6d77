import { LIMITS } from '../document/limits.ts'
import type { CreativeDocument } from '../document/records.ts'

const SUFFIX = ' copy'

/** Copies a document as a new design. */
export const copyDocument = (document: CreativeDocument): CreativeDocument => ({
  ...document,
  title: document.title.slice(0, LIMITS.title - SUFFIX.length) + SUFFIX,
})
