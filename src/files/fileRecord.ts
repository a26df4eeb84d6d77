import { flag, id, list, maybe, number, type Read, record, text } from '../lib/read.ts'
import { getUrlIfOnService } from '../lib/urls.ts'

const readRelatedFile = record({ id, name: text, title: text, mime: text })

export type RelatedFile = Read<typeof readRelatedFile>

const readDocumentState = record({
  pending: flag,
  failed: flag,
  whole_document_ready: flag,
  targeted_read_ready: flag,
  reindex_allowed: flag,
  message: text,
})

export type FileDocumentState = Read<typeof readDocumentState>

/** A stored file, as listed by the service. */
export const readFileRecord = record({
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
  /** With some statuses, such as "quarantined", the file is unavailable. */
  status: text,
  /** URL of the picture itself if the file is an image. */
  preview_url: getUrlIfOnService,
  /** How far the service has processed the file. Null for files that aren't documents. */
  document: maybe(readDocumentState),
  review_id: maybe(id),
  review_status: text,
  review_risk: text,
  review_findings: maybe(number),
  /** Key that all files have in common if they were generated together. */
  generation_group_key: text,
  /** The uploads that an output was made from, and the outputs that were made from an upload. */
  related_uploads: list(readRelatedFile),
  related_outputs: list(readRelatedFile),
})

export type FileRecord = Read<typeof readFileRecord>
