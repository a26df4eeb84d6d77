import { createStore } from 'zustand/vanilla'
import type { GuidedSetupSuggestion } from './run.ts'

export interface Draft {
  /** Includes the user's edits. */
  suggestion: GuidedSetupSuggestion
  isChosen: boolean
  isUsed: boolean
}

export type Drafts = ReturnType<typeof createDrafts>

/**
 * The suggestions of one run while the user reviews them. Changing one only re-renders that one.
 */
export function createDrafts(items: readonly GuidedSetupSuggestion[]) {
  const store = createStore<{ drafts: readonly Draft[]; chosen: readonly number[] }>(() => ({
    drafts: items.map((suggestion) => ({ suggestion, isChosen: false, isUsed: false })),
    chosen: [],
  }))
  const change = (index: number, changes: Partial<Draft>) =>
    store.setState(({ drafts }) => ({
      drafts: drafts.map((draft, other) => (other === index ? { ...draft, ...changes } : draft)),
    }))
  return {
    getState: store.getState,
    subscribe: store.subscribe,
    edit(index: number, values: Record<string, string>) {
      const { suggestion } = store.getState().drafts[index]!
      change(index, {
        suggestion: { ...suggestion, values: { ...suggestion.values, ...values } },
      })
    },
    /** Returns suggestions that the user has edited but not used yet. */
    getUnused: () =>
      store
        .getState()
        .drafts.filter(({ suggestion, isUsed }, index) => !isUsed && suggestion !== items[index]),
    markUsed: (index: number) => change(index, { isUsed: true }),
    /** Selects suggestions, in the given order. */
    select(chosen: readonly number[]) {
      const selected = new Set(chosen)
      store.setState(({ drafts }) => ({
        chosen,
        drafts: drafts.map((draft, index) =>
          draft.isChosen === selected.has(index)
            ? draft
            : { ...draft, isChosen: selected.has(index) },
        ),
      }))
    },
  }
}
