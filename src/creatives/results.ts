import { createStore } from 'zustand/vanilla'
import { onAppEvent } from '../lib/events.ts'
import { toObjectOrEmpty, parseNumericId } from '../lib/read.ts'

export type ResultKind = 'creative_design' | 'creative_video'

/** A design or video that the assistant has just created in a conversation. */
export interface NewResult {
  id: number
  /**
   * Revision of the new design or video. Null if the realtime event about a new design didn't
   * contain one.
   */
  revision: number | null
  title: string
}

type NewestResults = Readonly<Partial<Record<string, NewResult>>>

/** Number of realtime events to remember, so that repeated events are ignored. */
const MAX_REMEMBERED_EVENTS = 256

/**
 * Creates a store for the newest design and the newest video that the assistant has created. Each
 * is kept until the user opens or dismisses it. The `scope` that the methods need comes from
 * `useStudio`.
 */
export function createAssistantResultsStore() {
  const store = createStore<NewestResults>(() => ({}))
  const received = new Set<string>()
  const usesByResult = new WeakMap<NewResult, Set<string>>()
  const getResultKey = (kind: ResultKind, scope: string) => `${kind}:${scope}`

  return {
    store,
    /** Selects a result from the state of `store`. */
    getNewest: (newest: NewestResults, kind: ResultKind, scope: string) =>
      newest[getResultKey(kind, scope)] ?? null,

    /**
     * Handles realtime events about changed resources. If the assistant has created a design or a
     * video in a conversation, stores it.
     */
    receive(event: unknown) {
      const createdEvent = parseCreativeCreatedEvent(event)
      if (!createdEvent) return
      const { kind, scope, result } = createdEvent
      const resultKey = getResultKey(kind, scope)
      const eventKey = `${resultKey}:${result.id}:${result.revision}`
      if (received.has(eventKey)) return
      received.add(eventKey)
      const [oldest = ''] = received
      if (received.size > MAX_REMEMBERED_EVENTS) received.delete(oldest)
      store.setState({ [resultKey]: result })
    },

    /**
     * Returns true only the first time that a new design or video is used for a certain purpose,
     * such as "open panel". This is remembered here, because the calling panel may be remounted in
     * between.
     */
    isFirstUse(result: NewResult, use: string): boolean {
      const uses = usesByResult.get(result) ?? new Set()
      usesByResult.set(result, uses)
      if (uses.has(use)) return false
      uses.add(use)
      return true
    },

    /** Dismisses a new design or video, unless a newer one has arrived in the meantime. */
    dismiss(kind: ResultKind, scope: string, id: number) {
      const resultKey = getResultKey(kind, scope)
      if (store.getState()[resultKey]?.id === id) store.setState({ [resultKey]: undefined })
    },
  }
}

export const assistantResults = createAssistantResultsStore()

/**
 * Listens for designs and videos that the assistant creates in conversations. Called once when the
 * app starts. Returns a function that stops listening.
 */
export const listenForNewCreatives = () =>
  onAppEvent('quorvin:resource-changed', ({ event }) => assistantResults.receive(event))

function parseCreativeCreatedEvent(value: unknown) {
  const event = toObjectOrEmpty(value)
  const { resource_type: kind } = event
  const isCreatedInChat =
    event['type'] === 'resource_changed' &&
    event['domain'] === 'creatives' &&
    event['action'] === 'created' &&
    event['origin'] === 'chat'
  if (!isCreatedInChat || (kind !== 'creative_design' && kind !== 'creative_video')) return null
  const [id, account, user] = ['resource_id', 'account_id', 'user_id'].map((name) =>
    parseNumericId(event[name]),
  )
  const revision = parseNumericId(event['revision'])
  if (!id || !account || !user || (kind === 'creative_video' && !revision)) return null
  const title = typeof event['title'] === 'string' ? event['title'].slice(0, 190) : 'Your new item'
  return { kind, scope: `${account}:${user}`, result: { id, revision, title } } as const
}
