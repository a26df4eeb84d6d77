/** A stored file, as the service lists it. */
export interface FileRecord {
  id: number
  /** What it was called when it was stored. */
  name: string
  /** What the user calls it. */
  title?: string | null
  description?: string | null
  mime: string
  size: number
  created_at: string
  archived?: boolean
  /** Some states make it unavailable, such as "quarantined". */
  status?: string | null
  /** Where the image of an image file lies. */
  preview_url?: string
  /** How far the service has read it; null for files that aren't documents. */
  document?: FileDocumentState | null
  review_id?: number | null
  review_status?: string | null
  review_risk?: string | null
  review_findings?: number | null
  /** Shared by files that were made in one go. */
  generation_group_key?: string | null
  /** The uploads that an output was made from, and the outputs made from an upload. */
  related_uploads?: readonly RelatedFile[]
  related_outputs?: readonly RelatedFile[]
}

export type RelatedFile = Pick<FileRecord, 'id' | 'name' | 'title' | 'mime'>

export interface FileDocumentState {
  pending?: boolean
  failed?: boolean
  ready?: boolean
  whole_document_ready?: boolean
  targeted_read_ready?: boolean
  reindex_allowed?: boolean
  message?: string
  state?: string
}
