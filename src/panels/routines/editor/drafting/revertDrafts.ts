import { pickFields } from '../../../../kit/data/changedFields.ts'
import { sameJsonContent } from '../../../../lib/sameJsonContent.ts'
import type { RoutineEditForm } from '../form.ts'

type FieldName = keyof RoutineEditForm

/** What the assistant's drafts have changed in the form. */
export interface DraftChanges {
  /** Values that the drafts have put into the form. */
  drafted: Partial<RoutineEditForm>
  /** The user's own values that the drafts have replaced. */
  replaced: Partial<RoutineEditForm>
}

/**
 * Adds another draft by the assistant, so that the user can revert all drafts at once. Values that
 * the user has edited since the previous draft count as their own.
 */
export function addDraftChanges(
  previousChanges: DraftChanges | null,
  currentForm: RoutineEditForm,
  newDraftFields: Partial<RoutineEditForm>,
): DraftChanges {
  const { drafted, replaced } = previousChanges ?? { drafted: {}, replaced: {} }
  const fieldsWithOwnValues = getFieldNames(newDraftFields).filter(
    (name) => !(name in drafted) || !sameJsonContent(drafted[name], currentForm[name]),
  )
  return {
    drafted: { ...drafted, ...newDraftFields },
    replaced: { ...replaced, ...pickFields(currentForm, fieldsWithOwnValues) },
  }
}

/**
 * Returns the values to restore when the user reverts the assistant's drafts. Fields that the user
 * has edited since the last draft keep their values, with the exceptions below.
 */
export function getValuesToRevertDrafts(
  { drafted, replaced }: DraftChanges,
  currentForm: RoutineEditForm,
): Partial<RoutineEditForm> {
  const isEdited = (name: FieldName) => !sameJsonContent(drafted[name], currentForm[name])
  // Edited steps of a draft are only kept if the user had no steps before. Otherwise, reverting
  // restores the user's own steps.
  const hadOwnSteps = Boolean(replaced.steps?.length)
  const keepsDraftedSteps = drafted.steps !== undefined && !hadOwnSteps && isEdited('steps')

  function shouldRestore(name: FieldName): boolean {
    switch (name) {
      // Always restore the prompt, because "Revert" belongs to the message that it was rewritten.
      case 'system_prompt':
        return true
      case 'steps':
        return !keepsDraftedSteps
      // Keep the shape together with the steps, because only a "multi" routine can have steps.
      case 'shape':
        return !keepsDraftedSteps && !isEdited('shape')
      default:
        return !isEdited(name)
    }
  }
  return pickFields(replaced, getFieldNames(replaced).filter(shouldRestore))
}

const getFieldNames = (part: Partial<RoutineEditForm>) => Object.keys(part) as FieldName[]
