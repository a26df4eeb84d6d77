import { createStore } from 'zustand/vanilla'
import type { GuidedSetupSuggestion } from './run.ts'

export interface Draft {
  /** The suggestion, including the user's edits. */
  suggestion: GuidedSetupSuggestion
  /** Whether the next action for several suggestions includes this one. */
  isSelected: boolean
  /** Whether the suggestion has been added to the form or saved. */
  isUsed: boolean
}

export type SuggestionDraftStore = ReturnType<typeof createSuggestionDraftStore>

/**
 * Store for the suggestions while the user reviews them. Changing one of them only re-renders its
 * card.
 */
export function createSuggestionDraftStore(items: readonly GuidedSetupSuggestion[]) {
  const store = createStore<{ drafts: readonly Draft[]; selectedIndexes: readonly number[] }>(
    () => ({
      drafts: items.map((suggestion) => ({ suggestion, isSelected: false, isUsed: false })),
      selectedIndexes: [],
    }),
  )
  const changeSuggestionDraft = (index: number, changes: Partial<Draft>) =>
    store.setState(({ drafts }) => ({
      drafts: drafts.map((draft, other) => (other === index ? { ...draft, ...changes } : draft)),
    }))
  return {
    getState: store.getState,
    subscribe: store.subscribe,
    edit(index: number, values: Record<string, string>) {
      const { suggestion } = store.getState().drafts[index]!
      changeSuggestionDraft(index, {
        suggestion: { ...suggestion, values: { ...suggestion.values, ...values } },
      })
    },
    /** Returns suggestions that the user has edited but not used yet. */
    getUnusedEdits: () =>
      store
        .getState()
        .drafts.filter(({ suggestion, isUsed }, index) => !isUsed && suggestion !== items[index]),
    markUsed: (index: number) => changeSuggestionDraft(index, { isUsed: true }),
    /** Selects only the suggestions with these indexes, and keeps their order. */
    select(indexes: readonly number[]) {
      const selected = new Set(indexes)
      store.setState(({ drafts }) => ({
        selectedIndexes: indexes,
        drafts: drafts.map((draft, index) => {
          const isSelected = selected.has(index)
          return draft.isSelected === isSelected ? draft : { ...draft, isSelected }
        }),
      }))
    },
  }
}
