import { isWorkRunning } from '../../kit/data/runAndTrackWork.ts'
import { isObjectWithFields, toTextOrEmpty } from '../../lib/read.ts'
import type { KeyValueStorage } from '../../lib/storage.ts'

/**
 * Names of text fields that restore their text when the user comes back to them. Closing the panel
 * discards the text.
 */
export type KeptText =
  | 'artwork prompt'
  | 'component name'
  | 'concept direction'
  | 'design brief'
  | `mockup changes ${number}`

/**
 * Shared by all panels, because one that was closed can still change a text that is displayed in the
 * reopened one, for example after the text was sent.
 */
const listeners = new Set<() => void>()
const notifyListeners = () => listeners.forEach((listener) => listener())

/** Gives access to the text of all fields in `KeptText`, which is in the browser's storage. */
export function createKeptTexts(scope: string, storage: KeyValueStorage) {
  const key = `qv_creative_texts_${scope}`
  const readAll = () => storage.readJson(key, isObjectWithFields) ?? {}
  const getNames = () => Object.keys(readAll())
  return {
    subscribe(listener: () => void) {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    /** Returns the text of a field. Empty if there is none. */
    read: (name: KeptText): string => toTextOrEmpty(readAll()[name]),
    /** Returns the names of all fields that aren't empty. */
    getNames,
    /**
     * Returns whether there is text that was sent. It is kept until the work on it has ended, in case
     * it fails. For example, `mockup changes 12` is the name of both a text and of the work that
     * generates the new version.
     */
    hasSentText: (): boolean => getNames().some(isWorkRunning),
    hasUnsentText: (): boolean => getNames().some((name) => !isWorkRunning(name)),
    write(name: KeptText, text: string) {
      const { [name]: _, ...otherTexts } = readAll()
      storage.writeJson(key, text ? { ...otherTexts, [name]: text } : otherTexts)
      notifyListeners()
    },
    discardAll() {
      storage.remove(key)
      notifyListeners()
    },
  }
}
