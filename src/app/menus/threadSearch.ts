import { createStore } from 'zustand/vanilla'
import type { ThreadSearchResult } from '../../chat/index.ts'
import { createLatestRequestTracker } from '../../lib/requestSequence.ts'

interface ThreadSearchState {
  text: string
  results: readonly ThreadSearchResult[]
  status: 'idle' | 'searching' | 'done' | 'failed'
}

const TYPING_PAUSE_MS = 300
const MIN_LENGTH = 2
const INITIAL_STATE: ThreadSearchState = { text: '', results: [], status: 'idle' }

/**
 * Creates the store of the conversation search, which runs while the user types. Responses for an
 * earlier search text are ignored.
 */
export function createThreadSearchStore(
  search: (text: string) => Promise<readonly ThreadSearchResult[]>,
) {
  const { getState, setState, subscribe } = createStore<ThreadSearchState>(() => INITIAL_STATE)
  const searches = createLatestRequestTracker()
  let typingTimer: ReturnType<typeof setTimeout> | undefined

  async function runThreadSearch() {
    const isNewest = searches.start()
    setState({ status: 'searching' })
    try {
      const results = await search(getState().text)
      if (isNewest()) setState({ results, status: 'done' })
    } catch (error) {
      console.error('Search failed:', error)
      if (isNewest()) setState({ results: [], status: 'failed' })
    }
  }

  return {
    getState,
    subscribe,
    retry: runThreadSearch,

    setText(text: string) {
      clearTimeout(typingTimer)
      searches.invalidate()
      if (text.trim().length < MIN_LENGTH) return setState({ ...INITIAL_STATE, text })
      setState({ text, status: 'searching' })
      typingTimer = setTimeout(() => void runThreadSearch(), TYPING_PAUSE_MS)
    },
  }
}
