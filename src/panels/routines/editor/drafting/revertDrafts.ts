import { sameJsonContent } from '../../../../lib/sameJsonContent.ts'
import type { RoutineEditForm } from '../form.ts'

type FieldName = keyof RoutineEditForm

/** The values that the user needs to revert the assistant's drafts. */
export interface RevertibleValues {
  /** Values that the drafts have put into the form. */
  drafted: Partial<RoutineEditForm>
  /** The user's own values that the drafts have replaced. */
  replaced: Partial<RoutineEditForm>
}

/**
 * Adds another draft by the assistant, so that the user can revert all drafts at once. Values that
 * the user has edited since the previous draft count as their own.
 */
export function addDraftToRevertibleValues(
  previousValues: RevertibleValues | null,
  currentForm: RoutineEditForm,
  newDraftFields: Partial<RoutineEditForm>,
): RevertibleValues {
  const { drafted, replaced } = previousValues ?? { drafted: {}, replaced: {} }
  const fieldsWithOwnValues = getFieldNames(newDraftFields).filter(
    (name) => !(name in drafted) || !sameJsonContent(drafted[name], currentForm[name]),
  )
  return {
    drafted: { ...drafted, ...newDraftFields },
    replaced: { ...replaced, ...pickFields(currentForm, fieldsWithOwnValues) },
  }
}

/**
 * Returns the values to restore when the user reverts the assistant's drafts. Most fields that the
 * user has edited since the last draft stay as they are.
 */
export function getValuesToRevertDrafts(
  { drafted, replaced }: RevertibleValues,
  currentForm: RoutineEditForm,
): Partial<RoutineEditForm> {
  function shouldRestore(name: FieldName): boolean {
    // The button "Revert" is part of the message that the prompt was rewritten, so always restore the
    // prompt.
    if (name === 'system_prompt') return true
    // The user's own steps are always restored, too. If there were none, edited steps are kept.
    if (name === 'steps' && replaced.steps?.length) return true
    return sameJsonContent(drafted[name], currentForm[name])
  }
  const names = getFieldNames(replaced).filter(shouldRestore)
  // If the steps from the draft are kept, also keep the type of the routine, because only a
  // multi-step routine can have them.
  const keepsSteps = drafted.steps !== undefined && !names.includes('steps')
  return pickFields(replaced, keepsSteps ? names.filter((name) => name !== 'shape') : names)
}

const getFieldNames = (part: Partial<RoutineEditForm>) => Object.keys(part) as FieldName[]

const pickFields = (form: Partial<RoutineEditForm>, names: readonly FieldName[]) =>
  Object.fromEntries(names.map((name) => [name, form[name]])) as Partial<RoutineEditForm>
