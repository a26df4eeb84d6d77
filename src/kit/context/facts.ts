/**
 * What a panel reports to the assistant in addition to its visible content. Any other JSON field is
 * allowed and sent, too.
 */
export interface PanelFacts {
  view?: string
  selected?: Record<string, unknown>
  filters?: Record<string, unknown>
  draft?: Record<string, unknown>
  loading?: boolean
  /**
   * Whether the panel has unsaved edits. It isn't refreshed while this is true. Omit it if the
   * panel doesn't track edits.
   */
  dirty?: boolean
  observation?: IntegrationObservation
  /** Returns the unsaved design on the canvas. */
  visualDraft?: () => Record<string, unknown> | null | undefined
  [fact: string]: unknown
}

/**
 * Records of a connected system that a panel displays, such as emails or appointments. The service
 * stores them so that the assistant can look them up later.
 */
export interface IntegrationObservation {
  /**
   * `protected` means that the assistant may only read these records with the provider's own tool.
   */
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
