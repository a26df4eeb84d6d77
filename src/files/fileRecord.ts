import { flag, id, list, maybe, number, type Read, record, text } from '../lib/read.ts'
import { serviceAddress } from '../lib/urls.ts'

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

/** A stored file, as the service lists it. */
export const readFile = record({
  id,
  /** What it was called when it was stored. */
  name: text,
  /** What the user calls it. */
  title: text,
  description: text,
  mime: text,
  size: number,
  created_at: text,
  archived: flag,
  /** Some states make it unavailable, such as "quarantined". */
  status: text,
  /** Where the image of an image file lies. */
  preview_url: serviceAddress,
  /** How far the service has read it; null for files that aren't documents. */
  document: maybe(readDocumentState),
  review_id: maybe(id),
  review_status: text,
  review_risk: text,
  review_findings: maybe(number),
  /** Shared by files that were made in one go. */
  generation_group_key: text,
  /** The uploads that an output was made from, and the outputs made from an upload. */
  related_uploads: list(readRelatedFile),
  related_outputs: list(readRelatedFile),
})

export type FileRecord = Read<typeof readFile>
