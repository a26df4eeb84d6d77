import { createStore, type StoreApi } from 'zustand/vanilla'

/** The unsaved input of one form, which outlives the form component. */
export interface KeptForm {
  /** The changed fields, such as `{ name: 'Big van' }`. Empty if everything is saved. */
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
  /**
   * The `KeptForms` object that holds this form. When the form is removed, the app only asks about
   * its input if the component with this object is removed, too.
   */
  keptBy: object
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
        store: createStore<object>(() => ({})),
        recordVersions: createStore<unknown>(() => undefined),
        markShown() {
          displayedForms.push(form)
          return () => void displayedForms.splice(displayedForms.indexOf(form), 1)
        },
        keptBy: forms,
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
