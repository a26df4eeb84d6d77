import { useStore } from '../../../kit/data/index.ts'
import type { RoutineStore } from './createRoutineStore.ts'
import type { RoutineEditForm } from './form.ts'

/** Selects fields of the form. The component re-renders only when one of them changes. */
export const useRoutineFormFields = <Name extends keyof RoutineEditForm>(
  routineStore: RoutineStore,
  ...names: Name[]
): Pick<RoutineEditForm, Name> =>
  useStore(
    routineStore,
    ({ form }) =>
      Object.fromEntries(names.map((name) => [name, form[name]])) as Pick<RoutineEditForm, Name>,
  )

export const useRoutineEditorData = (routineStore: RoutineStore) =>
  useStore(routineStore, (state) => state.editorData)

export const useRoutineFieldError = (routineStore: RoutineStore, field: string) =>
  useStore(routineStore, ({ fieldErrors }) => fieldErrors[field])
