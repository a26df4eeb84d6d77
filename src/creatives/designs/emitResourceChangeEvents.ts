import { emitAppEvent } from '../../lib/events.ts'
import { list, toObjectList, text, type Fields } from '../../lib/read.ts'

/**
 * Dispatches the change events that a response contains, so that other panels reload what has
 * changed.
 */
export function emitResourceChangeEvents(result: Fields): void {
  for (const event of toObjectList(result['ui_events']))
    emitAppEvent('quorvin:resource-changed', { targets: list(text)(event['panels']), event })
}
