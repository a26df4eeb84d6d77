import {
  anyId,
  optional,
  number,
  readAnyValue,
  object,
  text,
  type Read,
} from '../../../../lib/read.ts'

/**
 * Progress of a build: a background job in which the service reads the documents that a routine will
 * compare.
 */
export const readConformanceBuild = object({
  build_id: optional(anyId),
  state: text,
  message: text,
  page: number,
  page_end: number,
  pages: number,
  document: number,
  documents: number,
  /** The plan for the comparison, once the build is done. */
  result: readAnyValue,
})

export type ConformanceBuild = Read<typeof readConformanceBuild>

export const QUEUED_BUILD: ConformanceBuild = readConformanceBuild({ state: 'queued' })

/** Describes the progress in one line. */
export function conformanceProgressText(build: ConformanceBuild | null): string {
  const { state, message, page, page_end, pages, document, documents } =
    build ?? readConformanceBuild({})
  switch (state) {
    case 'queued':
      return 'Quorvin is getting ready to read the documents…'
    case 'extracting': {
      const end = page_end && page_end !== page ? `–${page_end}` : ''
      if (page) return `Reading the documents — page ${page}${end}${pages ? ` of ${pages}` : ''}…`
      return document && documents
        ? `Reading the documents — document ${document} of ${documents}…`
        : 'Reading the documents…'
    }
    case 'planning':
      return 'Planning the reading sections and cross-check…'
    case 'saving':
      return 'Saving the routine…'
    default:
      return message
  }
}
