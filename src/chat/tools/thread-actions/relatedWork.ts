import { createHttpClient, getDefaultErrorMessageOptions } from '../../../lib/http.ts'
import { anyId, id, list, optional, number, type Read, object, text } from '../../../lib/read.ts'

/**
 * Fields that identify a source that is linked to a piece of work, such as a conversation, a file
 * or a memory.
 */
const SOURCE = { kind: text, source_id: anyId }

const readLink = object({ id: anyId, ...SOURCE })

export type WorkLink = Read<typeof readLink>

/** A piece of work, which the service calls a "context". */
const readContext = object({
  id: anyId,
  title: text,
  /** Who can see the work: "project" if it is shared with a project. Otherwise, it is private. */
  scope: text,
  revision: optional(number),
  links: list(readLink),
  sources: list(object({ kind: text, id: anyId, data: object({ title: text, name: text }) })),
  changes_since_last_delivery: list(object({ observation_id: id, ...SOURCE })),
  decisions: list(object({ id: anyId, topic: text, quote: text })),
  commitments: list(object({ id: anyId, text, state: text })),
})

export type WorkContext = Read<typeof readContext>

/** What the assistant remembers about work that spans several conversations. */
const readWork = object({
  /**
   * The piece of work to display. If the request doesn't specify one, the service selects the first
   * one.
   */
  current: optional(readContext),
  available_contexts: list(object({ id: anyId, title: text })),
  /** Preferences of the user that apply to all work, such as "Amounts without cents". */
  working_preferences: list(object({ id: anyId, text, expires_at: text })),
})

export type RelatedWork = Read<typeof readWork>

type Id = WorkContext['id']

const ADDRESS = '/api/work-continuity/contexts'

const request = createHttpClient({
  errorMessageSources: ['message'],
  ...getDefaultErrorMessageOptions('Related work is temporarily unavailable.'),
})

export const loadWorkRelatedToThread = (
  threadId: number,
  contextId: Id | null,
  signal: AbortSignal,
) =>
  request(ADDRESS, {
    query: { thread_id: threadId, context_id: contextId },
    signal,
    read: readWork,
  })

/**
 * Actions for work that spans several conversations. Each request contains the ID of the current
 * conversation.
 */
export function createRelatedWorkActions(threadId: number) {
  const sendRelatedWorkAction = (action: string, fields: object) =>
    request(ADDRESS, { method: 'POST', json: { thread_id: threadId, action, ...fields } })
  const getWorkContextIdAndRevision = ({ id, revision }: WorkContext) => ({
    context_id: id,
    revision,
  })
  return {
    link: (context: WorkContext) =>
      sendRelatedWorkAction('link', {
        ...getWorkContextIdAndRevision(context),
        kind: 'thread',
        source_id: String(threadId),
      }),
    unlink: (context: WorkContext, { id }: WorkLink) =>
      sendRelatedWorkAction('unlink', { ...getWorkContextIdAndRevision(context), id }),
    markReviewed: ({ id, changes_since_last_delivery: changes }: WorkContext) =>
      sendRelatedWorkAction('seen', {
        context_id: id,
        cursor: Math.max(...changes.map((change) => change.observation_id)),
      }),
    forget: (preferenceId: Id) => sendRelatedWorkAction('revoke_preference', { id: preferenceId }),
  }
}

export const isLinkedToThread = ({ links }: WorkContext, threadId: number) =>
  links.some(({ kind, source_id }) => kind === 'thread' && Number(source_id) === threadId)

export function getLinkedWorkName({ kind, source_id }: WorkLink, { sources }: WorkContext): string {
  const data = sources.find((source) => source.kind === kind && source.id === source_id)?.data
  return data?.title || data?.name || `${kind} ${source_id}`
}
