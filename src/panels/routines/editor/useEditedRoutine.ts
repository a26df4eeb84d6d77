/*
 * Connects components to the store of an edited routine, each hook selecting just the part that
 * its component needs.
 */
import { useStore } from '../../../kit/data/index.ts'
import type { EditedRoutine } from './createEditedRoutineStore.ts'
import type { RoutineEditForm } from './form.ts'

/** Selects fields of the form. The component re-renders only when one of them changes. */
export const useFields = <Name extends keyof RoutineEditForm>(
  edited: EditedRoutine,
  ...names: Name[]
): Pick<RoutineEditForm, Name> =>
  useStore(
    edited,
    ({ form }) =>
      Object.fromEntries(names.map((name) => [name, form[name]])) as Pick<RoutineEditForm, Name>,
  )

export const useRoutineEditorData = (editedRoutine: EditedRoutine) =>
  useStore(editedRoutine, ({ context }) => context)

/**
 * `field` is a key of `errors`, which can differ from the form's own name: a missing
 * `taskDescription` is reported under `system_prompt`.
 */
export const useRoutineFieldError = (editedRoutine: EditedRoutine, field: string) =>
  useStore(editedRoutine, ({ errors }) => errors[field])
