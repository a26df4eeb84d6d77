import { createStore, type StoreApi } from 'zustand/vanilla'

/** The unsaved input of one form, which outlives the form component. */
export interface KeptForm {
  /**
   * The `KeptForms` object that holds this form. The input isn't lost until the component that has
   * created this object is removed.
   */
  keptIn: object
  store: StoreApi<object>
  /**
   * The versions of the record that `useVersionedForm` compares when saving, to detect conflicts
   * with other users.
   */
  recordVersions: StoreApi<unknown>
  /**
   * Call this when the form is displayed, and call the returned function when it is hidden. While
   * it is displayed, the form itself asks before its unsaved input is discarded.
   */
  markShown(): () => void
}

export type KeptForms = ReturnType<typeof createKeptForms>

/** Holds the unsaved input of forms while the user looks at something else in the panel. */
export function createKeptForms() {
  const formsByName = new Map<string, KeptForm>()
  const displayedForms: KeptForm[] = []
  const hasInput = (form?: KeptForm) => Object.keys(form?.store.getState() ?? {}).length > 0
  const forms = {
    getOrCreate(name: string): KeptForm {
      const form: KeptForm = formsByName.get(name) ?? {
        keptIn: forms,
        store: createStore<object>(() => ({})),
        recordVersions: createStore<unknown>(() => undefined),
        markShown() {
          displayedForms.push(form)
          return () => void displayedForms.splice(displayedForms.indexOf(form), 1)
        },
      }
      formsByName.set(name, form)
      return form
    },
    has: (name: string): boolean => hasInput(formsByName.get(name)),
    /** Names of the forms with unsaved input. */
    names: (): string[] =>
      [...formsByName.keys()].filter((name) => hasInput(formsByName.get(name))),
    /**
     * Discards the input of a form that isn't displayed. Displayed forms discard their own input.
     */
    discard: (name: string): void => formsByName.get(name)?.store.setState({}, true),
    /** Whether there is unsaved input whose form isn't displayed. */
    hasHiddenInput: () =>
      [...formsByName.values()].some((form) => !displayedForms.includes(form) && hasInput(form)),
  }
  return forms
}
