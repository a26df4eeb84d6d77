import { createStore } from 'zustand/vanilla'
import { listen } from '../lib/events.ts'
import { fieldsOf, idOf } from '../lib/read.ts'

export type ResultKind = 'creative_design' | 'creative_video'

/** A design or a video that the assistant has just made in a conversation. */
export interface NewResult {
  id: number
  /** Null for a design whose revision nobody told. */
  revision: number | null
  title: string
}

type Newest = Readonly<Partial<Record<string, NewResult>>>

/** How many are remembered, so that the same news doesn't count twice. */
const REMEMBERED = 256

/** The newest of each kind, until it is opened or dismissed. `scope` is that of `useStudio`. */
export function createResults() {
  const store = createStore<Newest>(() => ({}))
  const received = new Set<string>()
  const usesOf = new WeakMap<NewResult, Set<string>>()
  const nameOf = (kind: ResultKind, scope: string) => `${kind}:${scope}`

  return {
    store,
    of: (newest: Newest, kind: ResultKind, scope: string) => newest[nameOf(kind, scope)] ?? null,

    /** Takes what the service says about changes, and keeps what was made in a conversation. */
    receive(event: unknown) {
      const found = readEvent(event)
      if (!found) return
      const { kind, scope, result } = found
      const name = nameOf(kind, scope)
      const key = `${name}:${result.id}:${result.revision}`
      if (received.has(key)) return
      received.add(key)
      const [oldest = ''] = received
      if (received.size > REMEMBERED) received.delete(oldest)
      store.setState({ [name]: result })
    },

    /**
     * True once for each use of a result, such as "open panel". It is remembered here, since the
     * panel that asks comes and goes.
     */
    isFirstUse(result: NewResult, use: string): boolean {
      const uses = usesOf.get(result) ?? new Set()
      usesOf.set(result, uses)
      return !uses.has(use) && Boolean(uses.add(use))
    },

    /** A newer one that has come meanwhile stays. */
    dismiss(kind: ResultKind, scope: string, id: number) {
      const name = nameOf(kind, scope)
      if (store.getState()[name]?.id === id) store.setState({ [name]: undefined })
    },
  }
}

export const results = createResults()

/** From the start of the app until the result is called. */
export const listenForResults = () =>
  listen('quorvin:resource-changed', ({ event }) => results.receive(event))

function readEvent(value: unknown) {
  const event = fieldsOf(value)
  const { resource_type: kind } = event
  const isMade =
    event['type'] === 'resource_changed' &&
    event['domain'] === 'creatives' &&
    event['action'] === 'created' &&
    event['origin'] === 'chat'
  if (!isMade || (kind !== 'creative_design' && kind !== 'creative_video')) return null
  const [id, account, user] = ['resource_id', 'account_id', 'user_id'].map((name) =>
    idOf(event[name]),
  )
  const revision = idOf(event['revision'])
  if (!id || !account || !user || (kind === 'creative_video' && !revision)) return null
  const title = typeof event['title'] === 'string' ? event['title'].slice(0, 190) : 'Your new item'
  return { kind, scope: `${account}:${user}`, result: { id, revision, title } } as const
}
