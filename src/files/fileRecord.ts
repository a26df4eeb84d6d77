/** A stored file, as the service lists it. */
export interface FileRecord {
  id: number
  /** What it was called when it was stored. */
  name: string
  /** What the user calls it. */
  title?: string | null
  mime: string
  size: number
  created_at: string
}
