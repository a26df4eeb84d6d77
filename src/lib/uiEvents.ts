/**
 * An instruction for the app that the service sends with a response, for example to open a panel.
 * There are unknown types as well, so check `type` and ignore the rest.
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
