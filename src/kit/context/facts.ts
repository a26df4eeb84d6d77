/** What a panel tells the assistant about itself, beside what it shows. Further JSON fields travel along. */
export interface PanelFacts {
  view?: string
  selected?: Record<string, unknown>
  filters?: Record<string, unknown>
  draft?: Record<string, unknown>
  loading?: boolean
  /** Unsaved edits: while true, nothing refreshes the panel. Leave it out when the panel can't tell. */
  dirty?: boolean
  observation?: IntegrationObservation
  /** The unsaved design on the canvas. */
  visualDraft?: () => Record<string, unknown> | null | undefined
  [fact: string]: unknown
}

/** A summary of records kept elsewhere, which the service saves for later recall. */
export interface IntegrationObservation {
  /** `protected` says that there are records which only their own reader may read. */
  kind: 'integration' | 'calendar' | 'email' | 'protected'
  label: string
  total: number
  coverage: string
  sources?: Record<string, unknown>[]
  records: Record<string, unknown>[]
  truncated?: boolean
}

/** Reloads a panel's data; apply what was loaded only while `isStillValid()`, else answer false. */
export type RefreshPanel = (isStillValid: () => boolean) => unknown
