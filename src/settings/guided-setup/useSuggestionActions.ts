import { useStableCallback, type Action } from '../../kit/data/index.ts'
import { formatCountWithNoun } from '../../lib/text.ts'
import type { SuggestionDraft, SuggestionDraftStore } from './drafts.ts'
import { toTextOrEmpty } from './fields.ts'
import {
  addSuggestedPersonEntry,
  isSuggestionStale,
  type GuidedSetupRun,
  type GuidedSetupSuggestion,
} from './run.ts'

interface SuggestionActionsOptions {
  setupRun: GuidedSetupRun
  /** Current values of the form for which values are suggested. */
  formValues: Readonly<Record<string, unknown>>
  draftStore: SuggestionDraftStore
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
  const { setupRun, formValues, draftStore, action, showToast, onUse } = options
  const isDraftStale = ({ suggestion }: SuggestionDraft) =>
    isSuggestionStale(suggestion, setupRun, formValues)
  const canApply = (draft: SuggestionDraft) => !draft.isUsed && !isDraftStale(draft)

  function fillFormFromSuggestion(suggestion: GuidedSetupSuggestion) {
    const { kind, values } = suggestion
    if (kind === 'field' && !Object.keys(values).some((name) => name in formValues))
      throw new Error('This form has no field for that.')
    onUse(suggestion)
  }

  const applySuggestion = (index: number) =>
    void action.run('use', async () => {
      const draft = draftStore.getState().drafts[index]
      if (!draft || draft.isUsed) return
      if (isDraftStale(draft)) throw new Error(STALE_MESSAGE)
      const { kind, values } = draft.suggestion
      // Facts are entries in People & Dates, and aren't part of the form.
      if (kind === 'fact') await addSuggestedPersonEntry(values)
      else fillFormFromSuggestion(draft.suggestion)
      draftStore.markUsed(index)
      showToast(USED_MESSAGES[kind] ?? 'Added as an unsaved row. Review it and save the row below.')
    })

  /** Only for companies, whose suggestions are never facts. */
  const applySelectedSuggestions = () =>
    void action.run('use', () => {
      const { drafts, selectedIndexes } = draftStore.getState()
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
          const fields = draft ? getFormFields(draft.suggestion) : []
          if (!draft || !canApply(draft) || fields.some((name) => filledFields.has(name))) {
            skippedCount++
            continue
          }
          fillFormFromSuggestion(draft.suggestion)
          fields.forEach((name) => filledFields.add(name))
          draftStore.markUsed(index)
          addedCount++
        }
      } finally {
        // Also do this if a suggestion has failed, because the previous ones are in the form.
        draftStore.selectOnly([])
        showToast(getAddedMessage(addedCount, skippedCount))
      }
    })

  const isForEmptyField = ({ kind, values }: GuidedSetupSuggestion) =>
    kind === 'field' &&
    Object.keys(values).every((name) => toTextOrEmpty(formValues[name]).trim() === '')
  const selectSuggestionsForEmptyFields = () =>
    draftStore.selectOnly(
      draftStore
        .getState()
        .drafts.flatMap((draft, index) =>
          isForEmptyField(draft.suggestion) && canApply(draft) ? [index] : [],
        ),
    )

  return {
    isDraftStale,
    // This callback is stable, so that typing in the form doesn't re-render all cards.
    applySuggestion: useStableCallback(applySuggestion),
    applySelectedSuggestions,
    selectSuggestionsForEmptyFields,
  }
}

/** Returns the form fields that a suggestion fills in. Other suggestions add a row to the form. */
const getFormFields = ({ kind, values }: GuidedSetupSuggestion) =>
  kind === 'field' ? Object.keys(values) : []

function getAddedMessage(addedCount: number, skippedCount: number): string {
  const skippedNotice = skippedCount > 0 ? ' Changed fields were skipped.' : ''
  return `${formatCountWithNoun(addedCount, 'suggestion')} added to the form. Review and Save the profile.${skippedNotice}`
}
