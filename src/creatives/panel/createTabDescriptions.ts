import { createStore } from 'zustand/vanilla'
import type { Fields } from '../../lib/read.ts'
import type { TabKey } from './tabs.ts'

/** Stores what the assistant knows about the content of each tab, apart from the open design. */
export function createTabDescriptions() {
  const store = createStore<Readonly<Partial<Record<TabKey, Fields>>>>(() => ({}))
  const liveValueGetters = new Map<TabKey, () => Fields>()
  return {
    getState: store.getState,
    subscribe: store.subscribe,
    /**
     * Sets what the assistant knows about the content of a tab. Use `getLiveValues` for values that
     * change on every keystroke, because it is only called when the assistant needs them.
     */
    describeTab(key: TabKey, facts: Fields, getLiveValues: () => Fields = () => ({})) {
      liveValueGetters.set(key, getLiveValues)
      store.setState({ [key]: facts })
    },
    /** Returns the facts about a tab together with its live values. */
    getFullDescription(key: TabKey): Fields | undefined {
      const facts = store.getState()[key]
      return facts && { ...facts, ...liveValueGetters.get(key)?.() }
    },
  }
}
