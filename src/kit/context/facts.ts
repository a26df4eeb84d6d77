/** What a panel tells the assistant besides its visible content. Other JSON fields are sent too. */
export interface PanelFacts {
  view?: string
  selected?: Record<string, unknown>
  filters?: Record<string, unknown>
  draft?: Record<string, unknown>
  loading?: boolean
  /** Unsaved edits: while true, the panel isn't refreshed. Omit it if the panel can't tell. */
  dirty?: boolean
  observation?: IntegrationObservation
  /** Returns the unsaved design on the canvas. */
  visualDraft?: () => Record<string, unknown> | null | undefined
  [fact: string]: unknown
}

/**
 * A summary of another system's records, which the service stores so that the assistant can look
 * them up later.
 */
export interface IntegrationObservation {
  /** With `protected`, the assistant may only read the records with the provider's own tool. */
  kind: 'integration' | 'calendar' | 'email' | 'protected'
  label: string
  total: number
  coverage: string
  sources?: Record<string, unknown>[]
  records: Record<string, unknown>[]
  truncated?: boolean
}

/**
 * Reloads a panel's data. Before applying the response, check `isStillValid()`: if it returns
 * false, drop the response and return false.
 */
export type RefreshPanel = (isStillValid: () => boolean) => unknown
