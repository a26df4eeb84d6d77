import { createStore } from 'zustand/vanilla'
import type { GuidedSetupSuggestion } from './run.ts'

export interface SuggestionDraft {
  /** The suggestion, including the user's edits. */
  suggestion: GuidedSetupSuggestion
  /**
   * Whether the user has selected the suggestion. Selected suggestions for a company are added to
   * its form together, and selected products are exported as a CSV file.
   */
  isSelected: boolean
  /** Whether the suggestion has been added to the form or saved. */
  isUsed: boolean
}

interface DraftState {
  drafts: readonly SuggestionDraft[]
  /**
   * The selected suggestions in the order of their selection. `isSelected` contains the same for a
   * single card, so that selecting a suggestion doesn't re-render the other cards.
   */
  selectedIndexes: readonly number[]
}

export type SuggestionDraftStore = ReturnType<typeof createSuggestionDraftStore>

/**
 * Store for the suggestions while the user reviews them. Changing one of them only re-renders its
 * card.
 */
export function createSuggestionDraftStore(items: readonly GuidedSetupSuggestion[]) {
  const store = createStore<DraftState>(() => ({
    drafts: items.map((suggestion) => ({ suggestion, isSelected: false, isUsed: false })),
    selectedIndexes: [],
  }))
  const changeSuggestionDraft = (index: number, changes: Partial<SuggestionDraft>) =>
    store.setState(({ drafts }) => ({
      drafts: drafts.map((draft, other) => (other === index ? { ...draft, ...changes } : draft)),
    }))

  /** Selects only the suggestions with these indexes, and keeps their order. */
  function selectOnly(indexes: readonly number[]) {
    const selected = new Set(indexes)
    store.setState(({ drafts }) => ({
      selectedIndexes: indexes,
      drafts: drafts.map((draft, index) => {
        const isSelected = selected.has(index)
        return draft.isSelected === isSelected ? draft : { ...draft, isSelected }
      }),
    }))
  }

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
      store.getState().drafts.filter(({ suggestion, isUsed }, index) => {
        const isEdited = suggestion !== items[index]
        return !isUsed && isEdited
      }),
    markUsed: (index: number) => changeSuggestionDraft(index, { isUsed: true }),
    selectOnly,
    setSelected(index: number, isSelected: boolean) {
      const { selectedIndexes } = store.getState()
      selectOnly(
        isSelected
          ? [...selectedIndexes, index]
          : selectedIndexes.filter((other) => other !== index),
      )
    },
  }
}
