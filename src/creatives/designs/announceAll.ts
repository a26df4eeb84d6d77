import { announce } from '../../lib/events.ts'
import { list, recordsOf, text, type Fields } from '../../lib/read.ts'

/** Tells the app what the service says has changed by a write. */
export function announceAll(result: Fields): void {
  for (const event of recordsOf(result['ui_events']))
    announce('quorvin:resource-changed', { targets: list(text)(event['panels']), event })
}
