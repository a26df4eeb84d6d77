import type { StoreApi } from 'zustand/vanilla'
import { getChangedFields, omitFields } from '../../../../kit/data/changedFields.ts'
import { getErrorMessage } from '../../../../lib/getErrorMessage.ts'
import type { RoutineEditForm } from '../form.ts'
import type { RoutineStoreState } from '../routineStoreState.ts'
import {
  getFormFieldsFromDraft,
  NO_DRAFT,
  requestRoutineDraft,
  type DraftingStatus,
  type RoutineDraft,
} from './draft.ts'
import { addDraftChanges, getValuesToRevertDrafts } from './revertDrafts.ts'

/**
 * Returns functions that let the assistant fill in the form of a routine from its task description,
 * and that revert this.
 */
export function createRoutineDrafting(
  { getState, setState }: StoreApi<RoutineStoreState>,
  changeForm: (changes: Partial<RoutineEditForm>) => void,
) {
  const changeDraftingStatus = (part: Partial<DraftingStatus>) =>
    setState({ draftingStatus: { ...getState().draftingStatus, ...part } })

  /** Puts a draft into the form. `formBefore` is the form that it was generated from. */
  function applyDraft(draft: RoutineDraft, formBefore: RoutineEditForm) {
    const { form, draftChanges } = getState()
    // Don't overwrite fields that the user has edited while the draft was being generated.
    const editedFields = getChangedFields(form, formBefore)
    const draftedFields = omitFields(getFormFieldsFromDraft(draft, form), Object.keys(editedFields))
    // Remember the values that the draft replaces, so that the user can revert it. The form only
    // contains them until it's changed.
    setState({
      draftChanges: addDraftChanges(draftChanges, form, draftedFields),
    })
    changeForm(draftedFields)
    changeDraftingStatus({
      state: 'generated',
      suggestsMultiStep: formBefore.routine_mode === 'auto' && draft.isMultiStep,
    })
  }

  return {
    async generateDraft() {
      const { form: formBefore, draftingStatus } = getState()
      if (!formBefore.taskDescription.trim() || draftingStatus.state === 'generating') return
      setState({ draftingStatus: { ...NO_DRAFT, state: 'generating' } })
      let draft: RoutineDraft
      try {
        draft = await requestRoutineDraft(formBefore)
      } catch (failure) {
        changeDraftingStatus({ state: 'failed', reason: getErrorMessage(failure) })
        return
      }
      if (draft.refusal) changeDraftingStatus({ state: 'failed', ...draft.refusal })
      else applyDraft(draft, formBefore)
    },
    /** Restores all values in the form that the assistant's drafts have replaced. */
    revertDraft() {
      const { form, draftChanges } = getState()
      if (draftChanges) changeForm(getValuesToRevertDrafts(draftChanges, form))
      setState({ draftChanges: null, draftingStatus: NO_DRAFT })
    },
    /**
     * Closes the message that explains why the assistant couldn't generate a draft. An earlier
     * draft can still be reverted.
     */
    dismissFailure: () =>
      changeDraftingStatus({ state: getState().draftChanges ? 'generated' : 'idle' }),
    /** Replaces a task that the assistant has refused with one that it has suggested instead. */
    chooseAlternative(label: string) {
      changeForm({ taskDescription: label })
      setState({ draftingStatus: NO_DRAFT })
    },
    dismissMultiStepSuggestion: () => changeDraftingStatus({ suggestsMultiStep: false }),
  }
}
