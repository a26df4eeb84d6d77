import { createStore, type StoreApi } from 'zustand/vanilla'

/** The unsaved input of one form, which outlives the form component. */
export interface KeptForm {
  /** The `KeptForms` object that holds this form. */
  keptIn: object
  store: StoreApi<object>
  /**
   * The version of the record that the user began to edit. Some services compare it with the
   * current version when saving, to detect conflicts.
   */
  base: StoreApi<unknown>
  /**
   * Call this when the form is displayed, and call the returned function when it is hidden. While
   * it is displayed, the form itself asks before its unsaved input is discarded.
   */
  markShown(): () => void
}

export type KeptForms = ReturnType<typeof createFormInputCache>

/** Holds the unsaved input of forms while the user looks at something else in the panel. */
export function createFormInputCache() {
  const formsByName = new Map<string, KeptForm>()
  const shown: KeptForm[] = []
  const hasCachedInput = (form?: KeptForm) => Object.keys(form?.store.getState() ?? {}).length > 0
  const forms = {
    get(name: string): KeptForm {
      const form: KeptForm = formsByName.get(name) ?? {
        keptIn: forms,
        store: createStore<object>(() => ({})),
        base: createStore<unknown>(() => undefined),
        markShown() {
          shown.push(form)
          return () => void shown.splice(shown.indexOf(form), 1)
        },
      }
      formsByName.set(name, form)
      return form
    },
    has: (name: string): boolean => hasCachedInput(formsByName.get(name)),
    /** Names of the forms with unsaved input. */
    names: (): string[] =>
      [...formsByName.keys()].filter((name) => hasCachedInput(formsByName.get(name))),
    /**
     * Discards the input of a form that isn't displayed. Displayed forms discard their own input.
     */
    discard: (name: string): void => formsByName.get(name)?.store.setState({}, true),
    /** Whether there is unsaved input whose form isn't displayed. */
    hasHiddenValues: () =>
      [...formsByName.values()].some((form) => !shown.includes(form) && hasCachedInput(form)),
  }
  return forms
}
