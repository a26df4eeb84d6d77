import { createStore } from 'zustand/vanilla'
import type { GuidedSetupSuggestion } from './run.ts'

export interface Draft {
  /** As somebody has edited it. */
  suggestion: GuidedSetupSuggestion
  isChosen: boolean
  isUsed: boolean
}

export type Drafts = ReturnType<typeof createDrafts>

/** The suggestions of one run while they are looked through: a change of one draws that one alone. */
export function createDrafts(items: readonly GuidedSetupSuggestion[]) {
  const store = createStore<{ drafts: readonly Draft[]; chosen: readonly number[] }>(() => ({
    drafts: items.map((suggestion) => ({ suggestion, isChosen: false, isUsed: false })),
    chosen: [],
  }))
  const change = (at: number, changes: Partial<Draft>) =>
    store.setState(({ drafts }) => ({
      drafts: drafts.map((draft, place) => (place === at ? { ...draft, ...changes } : draft)),
    }))
  return {
    getState: store.getState,
    subscribe: store.subscribe,
    edit(at: number, values: Record<string, string>) {
      const { suggestion } = store.getState().drafts[at]!
      change(at, {
        suggestion: { ...suggestion, values: { ...suggestion.values, ...values } },
      })
    },
    /** Those that somebody has put right and not used yet. */
    unused: () =>
      store
        .getState()
        .drafts.filter(({ suggestion, isUsed }, at) => !isUsed && suggestion !== items[at]),
    markUsed: (at: number) => change(at, { isUsed: true }),
    /** In the order in which they were chosen. */
    choose(chosen: readonly number[]) {
      const all = new Set(chosen)
      store.setState(({ drafts }) => ({
        chosen,
        drafts: drafts.map((draft, at) =>
          draft.isChosen === all.has(at) ? draft : { ...draft, isChosen: all.has(at) },
        ),
      }))
    },
  }
}
