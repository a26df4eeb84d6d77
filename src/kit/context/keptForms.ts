import { createStore, type StoreApi } from 'zustand/vanilla'

/** What is typed into one form, by field. */
export interface KeptForm {
  /** All that the panel keeps. */
  keptIn: object
  store: StoreApi<object>
  /** What they were typed over, where versions are compared. */
  base: StoreApi<unknown>
  /** A form that is in sight answers for them, until the returned function runs. */
  markShown(): () => void
}

export type KeptForms = ReturnType<typeof createKeptForms>

/** What is typed into forms whose values stay while the user looks at something else in the panel. */
export function createKeptForms() {
  const kept = new Map<string, KeptForm>()
  const shown: KeptForm[] = []
  const hasValues = (form?: KeptForm) => Object.keys(form?.store.getState() ?? {}).length > 0
  const forms = {
    of(name: string): KeptForm {
      const form: KeptForm = kept.get(name) ?? {
        keptIn: forms,
        store: createStore<object>(() => ({})),
        base: createStore<unknown>(() => undefined),
        markShown() {
          shown.push(form)
          return () => void shown.splice(shown.indexOf(form), 1)
        },
      }
      kept.set(name, form)
      return form
    },
    has: (name: string): boolean => hasValues(kept.get(name)),
    /** The names under which there are some. */
    names: (): string[] => [...kept.keys()].filter((name) => hasValues(kept.get(name))),
    /** For where no form does it. */
    discard: (name: string): void => kept.get(name)?.store.setState({}, true),
    /** Some of them have no form in sight that answers for them. */
    hasHiddenValues: () =>
      [...kept.values()].some((form) => !shown.includes(form) && hasValues(form)),
  }
  return forms
}
