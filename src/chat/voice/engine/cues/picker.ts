import type { KeyValueStorage } from '../../../../lib/storage.ts'
import { isObjectWithFields } from '../../../../lib/read.ts'
import { getOwnValue, type ProgressCue } from './classify.ts'
import { CUE_PHRASES, GROUP_KEYS } from './phrases.ts'

const STORAGE_KEY = 'qv_voice_progress_rotation_v1'

export type PickPhrase = (cue: ProgressCue) => string

/**
 * Returns a function that picks the next phrase to say about the assistant's progress. It cycles
 * through the phrases of each group, and continues at the same position after a reload.
 */
export function createCuePhrasePicker(storage: KeyValueStorage): PickPhrase {
  const nextIndexes = readNextPhraseIndexes(storage)
  return ({ group = '', eligibleIndexes, values, fallback }) => {
    const phrases = getOwnValue(CUE_PHRASES, group) ?? []
    if (phrases.length === 0) return fallback
    const firstIndex = (nextIndexes[group] ?? 0) % phrases.length
    const indexesInOrder = phrases.map((_, step) => (firstIndex + step) % phrases.length)
    const isEligible = (index: number) => !eligibleIndexes || eligibleIndexes.includes(index)
    const nextEligibleIndex = indexesInOrder.find(isEligible)
    // Say something in any case, even if no phrase of the group is eligible.
    const chosenIndex = nextEligibleIndex ?? firstIndex
    nextIndexes[group] = (chosenIndex + 1) % phrases.length
    storage.writeJson(STORAGE_KEY, nextIndexes)
    const phrase = fillPlaceholders(phrases[chosenIndex]!, values)
    const isAboutOneResult = group === GROUP_KEYS.toolResults && values['count'] === '1'
    return isAboutOneResult ? makeNounSingularAfterOne(phrase) : phrase
  }
}

function readNextPhraseIndexes(storage: KeyValueStorage): Record<string, number> {
  const stored = storage.readJson(STORAGE_KEY, isObjectWithFields) ?? {}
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

/** Changes "1 matches — taking a look now" to "1 match — taking a look now". */
const makeNounSingularAfterOne = (phrase: string) =>
  Object.entries(SINGULARS).reduce(
    (text, [plural, singular]) => text.replace(`1 ${plural} —`, `1 ${singular} —`),
    phrase,
  )
