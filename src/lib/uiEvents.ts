/**
 * Instructions that the service sends along with an answer. Unknown kinds arrive too, so readers
 * match on `type` and leave the rest alone.
 */
export interface UiEvent {
  type: string
  operation_id?: string
  thread_id?: number | string
  panel?: string
  panels?: string[]
  navigation_token?: string
  [field: string]: unknown
}

export function isUiEvent(value: unknown): value is UiEvent {
  return typeof value === 'object' && value !== null && typeof (value as UiEvent).type === 'string'
}
