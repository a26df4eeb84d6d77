import { getChangedFields, omitFields } from '../../../../kit/data/changedFields.ts'
import { getErrorMessage } from '../../../../lib/getErrorMessage.ts'
import type { RoutineEditForm } from '../form.ts'
import {
  getDraftedAndReplacedValues,
  getFormFieldsFromDraft,
  getValuesToRevertDrafts,
  NO_DRAFT,
  requestRoutineDraft,
  type DraftedAndReplacedValues,
  type DraftingStatus,
  type RoutineDraft,
} from './draft.ts'

export interface DraftedFormState {
  form: RoutineEditForm
  drafting: DraftingStatus
  /**
   * Values that the assistant's drafts have put into the form, and the user's own values that they
   * have replaced. Null if there is nothing to revert.
   */
  draftedValues: DraftedAndReplacedValues | null
}

interface DraftedFormStore {
  getState: () => DraftedFormState
  setState: (part: Partial<DraftedFormState>) => void
}

/**
 * Returns functions that let the assistant fill in the form of a routine from its task description,
 * and that revert this.
 */
export function createRoutineDrafting(
  { getState, setState }: DraftedFormStore,
  changeRoutineForm: (changes: Partial<RoutineEditForm>) => void,
) {
  const changeDraftingStatus = (part: Partial<DraftingStatus>) =>
    setState({ drafting: { ...getState().drafting, ...part } })

  return {
    async generateDraft() {
      const { form: formBefore, drafting } = getState()
      if (!formBefore.taskDescription.trim() || drafting.state === 'generating') return
      setState({ drafting: { ...NO_DRAFT, state: 'generating' } })
      let draft: RoutineDraft
      try {
        draft = await requestRoutineDraft(formBefore)
      } catch (failure) {
        changeDraftingStatus({ state: 'invalid', reason: getErrorMessage(failure) })
        return
      }
      if (draft.refusal) {
        changeDraftingStatus({ state: 'invalid', ...draft.refusal })
        return
      }
      const { form, draftedValues } = getState()
      // Don't overwrite fields that the user has edited while the draft was being generated.
      const editedFields = getChangedFields(form, formBefore)
      const fields = omitFields(getFormFieldsFromDraft(draft, form), Object.keys(editedFields))
      // `form` still has the values that the draft replaces.
      setState({ draftedValues: getDraftedAndReplacedValues(draftedValues, form, fields) })
      changeRoutineForm(fields)
      changeDraftingStatus({
        state: 'generated',
        suggestsSteps: formBefore.routine_mode === 'auto' && draft.isMulti,
      })
    },
    /** Restores all values in the form that the assistant's drafts have replaced. */
    revertDraft() {
      const { form, draftedValues } = getState()
      if (draftedValues) changeRoutineForm(getValuesToRevertDrafts(draftedValues, form))
      setState({ draftedValues: null, drafting: NO_DRAFT })
    },
    /**
     * Closes the message that explains why the assistant couldn't generate a draft. An earlier
     * draft can still be reverted.
     */
    dismissRefusal: () =>
      changeDraftingStatus({ state: getState().draftedValues ? 'generated' : 'idle' }),
    chooseAlternative(label: string) {
      changeRoutineForm({ taskDescription: label })
      setState({ drafting: NO_DRAFT })
    },
    setDrafting: changeDraftingStatus,
  }
}
