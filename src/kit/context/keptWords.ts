import { createStore, type StoreApi } from 'zustand/vanilla'

/** What is typed into one form, by field. */
export interface KeptWords {
  keeper: object
  store: StoreApi<object>
  /** What they were typed over, where versions are compared. */
  over: StoreApi<unknown>
  /** A form that is in sight answers for them, until the returned function runs. */
  enter(): () => void
}

export type KeptForms = ReturnType<typeof createKeptWords>

/** What is typed into forms whose words stay while the user looks at something else in the panel. */
export function createKeptWords() {
  const kept = new Map<string, KeptWords>()
  const inSight: KeptWords[] = []
  const areThere = (words?: KeptWords) => Object.keys(words?.store.getState() ?? {}).length > 0
  const forms = {
    of(name: string): KeptWords {
      const words: KeptWords = kept.get(name) ?? {
        keeper: forms,
        store: createStore<object>(() => ({})),
        over: createStore<unknown>(() => undefined),
        enter() {
          inSight.push(words)
          return () => void inSight.splice(inSight.indexOf(words), 1)
        },
      }
      kept.set(name, words)
      return words
    },
    has: (name: string): boolean => areThere(kept.get(name)),
    /** The names under which there are some. */
    names: (): string[] => [...kept.keys()].filter((name) => areThere(kept.get(name))),
    /** Gives them up where no form would. */
    drop: (name: string): void => kept.get(name)?.store.setState({}, true),
    /** No form answers for some of them. */
    areAlone: () => [...kept.values()].some((words) => !inSight.includes(words) && areThere(words)),
  }
  return forms
}
