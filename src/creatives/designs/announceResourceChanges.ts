import { emitAppEvent } from '../../lib/events.ts'
import { list, toFieldsList, text, type Fields } from '../../lib/read.ts'

/**
 * Dispatches the change events that a response contains, so that other panels reload what has
 * changed.
 */
export function announceResourceChanges(result: Fields): void {
  for (const event of toFieldsList(result['ui_events']))
    emitAppEvent('quorvin:resource-changed', { targets: list(text)(event['panels']), event })
}
