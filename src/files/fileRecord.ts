import { flag, id, list, optional, number, type Read, object, text } from '../lib/read.ts'
import { getUrlIfOnService } from '../lib/urls.ts'

const readRelatedFile = object({ id, name: text, title: text, mime: text })

export type RelatedFile = Read<typeof readRelatedFile>

const readDocumentState = object({
  pending: flag,
  failed: flag,
  whole_document_ready: flag,
  targeted_read_ready: flag,
  reindex_allowed: flag,
  message: text,
})

export type FileDocumentState = Read<typeof readDocumentState>

/** A stored file, as listed by the service. */
export const readFileRecord = object({
  id,
  /** Original name of the file. */
  name: text,
  /** The user's title for the file. */
  title: text,
  description: text,
  mime: text,
  size: number,
  created_at: text,
  archived: flag,
  /** Status of the file. With some values, such as "quarantined", the file can't be used. */
  status: text,
  /** URL of the image itself. Empty if the file isn't an image. */
  preview_url: getUrlIfOnService,
  /**
   * Progress of processing a document, so that the assistant can read it. Null for files that
   * aren't documents.
   */
  document: optional(readDocumentState),
  review_id: optional(id),
  review_status: text,
  review_risk: text,
  review_findings: optional(number),
  /**
   * Key of a group of files that were generated together. All files of the group have the same key.
   */
  generation_group_key: text,
  /**
   * For a file that the assistant has made (an output), the uploads that it was made from. For an
   * upload, `related_outputs` lists the files that were made from it.
   */
  related_uploads: list(readRelatedFile),
  related_outputs: list(readRelatedFile),
})

export type FileRecord = Read<typeof readFileRecord>
