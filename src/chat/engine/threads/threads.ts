import { createStore } from 'zustand/vanilla'
import { createLatestRequestTracker } from '../../../lib/requestSequence.ts'
import { parseTimeFromService } from '../../../lib/time.ts'
import type { ThreadState, ThreadStore } from '../contract.ts'
import type { ChatThread } from '../records.ts'
import { sendRequest } from '../service.ts'
import { readThreads } from './readThreads.ts'

export function createThreadStore(): ThreadStore {
  const { getState, setState, subscribe } = createStore<ThreadState>(() => ({
    threads: [],
    status: 'unknown',
  }))
  const loads = createLatestRequestTracker()
  let latestLoad: Promise<readonly ChatThread[]> = Promise.resolve([])

  async function loadThreads() {
    const isNewest = loads.start()
    try {
      const { threads } = await sendRequest('/api/chat/threads', { timeoutMs: 15_000 })
      const sortedThreads = readThreads(threads).toSorted(compareByUpdateTime)
      if (isNewest())
        setState({
          threads: reuseUnchangedThreads(sortedThreads, getState().threads),
          status: 'loaded',
        })
    } catch (error) {
      console.error('Thread list loading failed:', error)
      if (isNewest()) setState({ status: 'failed' })
    }
    return getState().threads
  }

  return {
    getState,
    subscribe,
    load: () => (latestLoad = loadThreads()),
    whenLoaded: () => latestLoad,
    change: (threadId, changes) =>
      setState(({ threads }) => ({
        threads: threads
          .map((thread) => (thread.id === threadId ? { ...thread, ...changes } : thread))
          .toSorted(compareByUpdateTime),
      })),
    remove: (threadId) =>
      setState(({ threads }) => ({ threads: threads.filter(({ id }) => id !== threadId) })),
  }
}

/** Whether other people can read and write in the conversation. */
export const isSharedThread = (thread: ChatThread | undefined): boolean =>
  Boolean(
    thread?.project_id ||
    thread?.has_collaborators ||
    thread?.is_shared ||
    thread?.share_kind === 'direct',
  )

/**
 * Reuses the existing objects of conversations that haven't changed, so that their rows in the list
 * don't re-render.
 */
function reuseUnchangedThreads(
  threads: readonly ChatThread[],
  previous: readonly ChatThread[],
): ChatThread[] {
  const threadsByJson = new Map(previous.map((thread) => [JSON.stringify(thread), thread]))
  return threads.map((thread) => threadsByJson.get(JSON.stringify(thread)) ?? thread)
}

const compareByUpdateTime = (a: ChatThread, b: ChatThread) =>
  getUpdateTime(b) - getUpdateTime(a) || b.id - a.id

const getUpdateTime = ({ updated_at }: ChatThread) =>
  parseTimeFromService(updated_at)?.getTime() ?? 0
