import { createClient, saying } from '../../../lib/http.ts'

/** What the assistant remembers of work that goes on over several conversations. */
export interface RelatedWork {
  /** The work that is shown; the service chooses one at first. */
  current?: WorkContext | null
  available_contexts?: { id: Id; title: string }[]
  /** How the user wants things done, whatever the work. */
  working_preferences?: { id: Id; text: string; expires_at?: string | null }[]
}

export interface WorkContext {
  id: Id
  title: string
  /** "project" for work that is shared through a project. */
  scope?: string
  revision: number
  links?: WorkLink[]
  sources?: { kind: string; id: Id; data?: { title?: string; name?: string } }[]
  changes_since_last_delivery?: { observation_id: number; kind: string; source_id: Id }[]
  decisions?: { id: Id; topic: string; quote: string }[]
  commitments?: { id: Id; text: string; state?: string }[]
}

export interface WorkLink {
  id: Id
  kind: string
  source_id: Id
}

type Id = string | number

const ADDRESS = '/api/work-continuity/contexts'

const request = createClient({
  errors: ['message'],
  ...saying('Related work is temporarily unavailable.'),
})

export const loadRelatedWork = (threadId: number, contextId: Id | null, signal: AbortSignal) =>
  request<RelatedWork>(ADDRESS, { query: { thread_id: threadId, context_id: contextId }, signal })

/** Each takes what it changes, and tells the service which conversation the user stands in. */
export function workActions(threadId: number) {
  const act = (action: string, fields: object) =>
    request(ADDRESS, { method: 'POST', json: { thread_id: threadId, action, ...fields } })
  const of = ({ id, revision }: WorkContext) => ({ context_id: id, revision })
  return {
    link: (context: WorkContext) =>
      act('link', { ...of(context), kind: 'thread', source_id: String(threadId) }),
    unlink: (context: WorkContext, { id }: WorkLink) => act('unlink', { ...of(context), id }),
    markReviewed: ({ id, changes_since_last_delivery: changes = [] }: WorkContext) =>
      act('seen', {
        context_id: id,
        cursor: Math.max(...changes.map((change) => change.observation_id)),
      }),
    forget: (preferenceId: Id) => act('revoke_preference', { id: preferenceId }),
  }
}

export const isAbout = ({ links = [] }: WorkContext, threadId: number) =>
  links.some(({ kind, source_id }) => kind === 'thread' && Number(source_id) === threadId)

export function nameOf({ kind, source_id }: WorkLink, { sources = [] }: WorkContext): string {
  const data = sources.find((source) => source.kind === kind && source.id === source_id)?.data
  return data?.title || data?.name || `${kind} ${source_id}`
}
