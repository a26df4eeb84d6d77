/**
 * An instruction for the app that the service sends with a response, for example to open a panel.
 * The service may send types that the app doesn't know, so check `type` and ignore those.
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
