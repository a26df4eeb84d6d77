import { isObjectWithFields } from '../../../lib/read.ts'
import type { ActivityEntry, ChatMessage, MessageSource } from '../../engine/records.ts'
import type { WorkbenchEntry } from './record.ts'

/**
 * Creates workbench entries from the displayed answers, to show them before the service has
 * recorded them.
 */
export const liveWorkbenchEntries = (messages: readonly ChatMessage[]): WorkbenchEntry[] =>
  messages
    .filter(({ role }) => role === 'assistant')
    .flatMap((message) => [
      ...(message.activityLog ?? [])
        .filter(isDisplayableStep)
        .map((step) => createWorkbenchStepEntry(message, step)),
      ...(message.toolMeta?.sources ?? []).flatMap((source) =>
        createWebSourceEntries(message, source),
      ),
    ])

const isDisplayableStep = ({ category, status, ts }: ActivityEntry) =>
  category !== 'liveness' && Boolean(status) && Number.isFinite(ts) && ts > 0

const END_STATUSES: Readonly<Record<string, string>> = {
  completed: 'Completed',
  failed: 'Needs attention',
}

function createWorkbenchStepEntry(
  { id, workEndedAt }: ChatMessage,
  step: ActivityEntry,
): WorkbenchEntry {
  const { stepId, ts, status, state = '', sequence } = step
  return {
    key: `live-${id}-${stepId || ts}`,
    kind: 'step',
    source_id: id,
    title: status,
    relation: 'activity',
    status: END_STATUSES[state] ?? (workEndedAt ? 'Recorded progress' : 'In progress'),
    created_at: new Date(ts).toISOString(),
    ...(sequence !== undefined && { sequence }),
  }
}

function createWebSourceEntries(
  { created_at }: ChatMessage,
  source: MessageSource,
): WorkbenchEntry[] {
  if (!isObjectWithFields(source) || !URL.canParse(source.link)) return []
  const { link, title, host, saved_at } = source
  const { protocol, username, password } = new URL(link)
  if (!/^https?:$/.test(protocol) || username || password) return []
  return [
    {
      key: `live-web-${link}`,
      kind: 'web',
      source_id: link,
      url: link,
      title: title || host || link,
      relation: 'read',
      status: 'Source saved with this answer',
      created_at: saved_at || created_at,
    },
  ]
}
