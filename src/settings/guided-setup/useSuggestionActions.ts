import { useStableCallback, type Action } from '../../kit/data/index.ts'
import { formatCountWithNoun } from '../../lib/text.ts'
import type { Draft, SuggestionDraftStore } from './drafts.ts'
import { toTextOrEmpty } from './fields.ts'
import {
  addSuggestedPersonEntry,
  isSuggestionStale,
  type GuidedSetupRun,
  type GuidedSetupSuggestion,
} from './run.ts'

interface SuggestionActionsOptions {
  run: GuidedSetupRun
  /** Current values of the form for which values are suggested. */
  form: Readonly<Record<string, unknown>>
  store: SuggestionDraftStore
  action: Action
  showToast: (text: string) => void
  /** Fills in the form, or adds a row to it. */
  onUse: (suggestion: GuidedSetupSuggestion) => void
}

const STALE_MESSAGE =
  'This field changed after the review started. Keep your current edit or start a new review.'

const USED_MESSAGES: Readonly<Record<string, string>> = {
  fact: 'People & Dates entry saved through the existing facts system.',
  field: 'Added to the form. Review it and use the existing Save button.',
}

/** Returns the functions that apply suggestions, one by one or all selected ones. */
export function useSuggestionActions(options: SuggestionActionsOptions) {
  const { run, form, store, action, showToast, onUse } = options
  const isDraftStale = ({ suggestion }: Draft) => isSuggestionStale(suggestion, run, form)

  function fillFormFromSuggestion(suggestion: GuidedSetupSuggestion) {
    const { kind, values } = suggestion
    if (kind === 'field' && !Object.keys(values).some((name) => name in form))
      throw new Error('This form has no field for that.')
    onUse(suggestion)
  }

  const applySuggestion = (index: number) =>
    void action.run('use', async () => {
      const draft = store.getState().drafts[index]
      if (!draft || draft.isUsed) return
      if (isDraftStale(draft)) throw new Error(STALE_MESSAGE)
      const { kind, values } = draft.suggestion
      if (kind === 'fact') await addSuggestedPersonEntry(values)
      else fillFormFromSuggestion(draft.suggestion)
      store.markUsed(index)
      showToast(USED_MESSAGES[kind] ?? 'Added as an unsaved row. Review it and save the row below.')
    })

  const applySelectedSuggestions = () =>
    void action.run('use', () => {
      const { drafts, selectedIndexes } = store.getState()
      let addedCount = 0
      let skippedCount = 0
      /**
       * Fields that have just been filled in. A second suggestion for the same field is skipped,
       * because it would replace the first one.
       */
      const filledFields = new Set<string>()
      try {
        for (const index of selectedIndexes) {
          const draft = drafts[index]
          const fields =
            draft?.suggestion.kind === 'field' ? Object.keys(draft.suggestion.values) : []
          const hasFilledField = fields.some((name) => filledFields.has(name))
          if (!draft || draft.isUsed || isDraftStale(draft) || hasFilledField) {
            skippedCount++
            continue
          }
          fillFormFromSuggestion(draft.suggestion)
          fields.forEach((name) => filledFields.add(name))
          store.markUsed(index)
          addedCount++
        }
      } finally {
        // Also report this if a suggestion has failed, because the previous ones are in the form.
        store.select([])
        const skippedNotice = skippedCount > 0 ? ' Changed fields were skipped.' : ''
        showToast(
          `${formatCountWithNoun(addedCount, 'suggestion')} added to the form. Review and Save the profile.${skippedNotice}`,
        )
      }
    })

  const canFillEmptyField = ({ suggestion, isUsed }: Draft) =>
    suggestion.kind === 'field' &&
    !isUsed &&
    Object.keys(suggestion.values).every((name) => toTextOrEmpty(form[name]).trim() === '')
  const selectEmptyFields = () =>
    store.select(
      store
        .getState()
        .drafts.flatMap((draft, index) =>
          canFillEmptyField(draft) && !isDraftStale(draft) ? [index] : [],
        ),
    )

  return {
    isDraftStale,
    // This callback is stable, so that typing in the form doesn't re-render all cards.
    applySuggestion: useStableCallback(applySuggestion),
    applySelectedSuggestions,
    selectEmptyFields,
  }
}
