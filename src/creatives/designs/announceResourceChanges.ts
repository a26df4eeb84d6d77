import { emitAppEvent } from '../../lib/events.ts'
import { list, toFieldsList, text, type Fields } from '../../lib/read.ts'

/** Passes the change events in a response on to the rest of the app. */
export function announceResourceChanges(result: Fields): void {
  for (const event of toFieldsList(result['ui_events']))
    emitAppEvent('quorvin:resource-changed', { targets: list(text)(event['panels']), event })
}
