import type { KeyValueStorage } from '../../../../lib/storage.ts'
import { isObjectWithFields } from '../../../../lib/read.ts'
import { getOwnValue, type ProgressCue } from './classify.ts'
import { CUE_PHRASES } from './phrases.ts'

const KEY = 'qv_voice_progress_rotation_v1'

export type PickPhrase = (cue: ProgressCue) => string

/**
 * Returns a function that picks the next phrase to say about the assistant's progress. It cycles
 * through the phrases of each group, and continues at the same position after a reload.
 */
export function createCuePhrasePicker(storage: KeyValueStorage): PickPhrase {
  const rotation = readNextPhraseIndexes(storage)
  return ({ group = '', eligible, values, fallback }) => {
    const phrases = getOwnValue(CUE_PHRASES, group) ?? []
    if (phrases.length === 0) return fallback
    const firstPhraseIndexToTry = (rotation[group] ?? 0) % phrases.length
    const rotatedIndexes = phrases.map((_, step) => (firstPhraseIndexToTry + step) % phrases.length)
    const chosen =
      rotatedIndexes.find((index) => eligible?.includes(index) ?? true) ?? firstPhraseIndexToTry
    rotation[group] = (chosen + 1) % phrases.length
    storage.writeJson(KEY, rotation)
    const phrase = fillPlaceholders(phrases[chosen]!, values)
    return group === 'V27' && values['count'] === '1' ? makeNounSingularAfterOne(phrase) : phrase
  }
}

function readNextPhraseIndexes(storage: KeyValueStorage): Record<string, number> {
  const stored = storage.readJson(KEY, isObjectWithFields) ?? {}
  return Object.fromEntries(
    Object.entries(stored).filter(
      (entry): entry is [string, number] =>
        Object.hasOwn(CUE_PHRASES, entry[0]) &&
        Number.isSafeInteger(entry[1]) &&
        (entry[1] as number) >= 0,
    ),
  )
}

/** Inserts the values into a phrase. Braces in a value aren't treated as placeholders. */
const fillPlaceholders = (phrase: string, values: ProgressCue['values']) =>
  phrase.replace(
    /\{([^{}]*)\}/g,
    (placeholder, name: string) => getOwnValue(values, name) ?? placeholder,
  )

const SINGULARS = {
  matches: 'match',
  items: 'item',
  results: 'result',
  hits: 'hit',
  entries: 'entry',
}

const makeNounSingularAfterOne = (phrase: string) =>
  Object.entries(SINGULARS).reduce(
    (text, [plural, singular]) => text.replace(`1 ${plural} —`, `1 ${singular} —`),
    phrase,
  )
