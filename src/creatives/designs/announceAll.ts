import { announce } from '../../lib/events.ts'
import { list, recordsOf, text, type Fields } from '../../lib/read.ts'

/** Passes the change events in a response on to the rest of the app. */
export function announceAll(result: Fields): void {
  for (const event of recordsOf(result['ui_events']))
    announce('quorvin:resource-changed', { targets: list(text)(event['panels']), event })
}
