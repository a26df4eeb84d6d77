import { toTextOrEmpty, type Fields } from '../../../../lib/read.ts'

/**
 * Adds the user's input to the phrases that start a routine. The input can contain several phrases,
 * separated by commas.
 */
export const mergeTriggerPhrases = (
  phrases: readonly string[],
  input: string,
): readonly string[] => [...new Set([...phrases, ...splitTriggerPhrases(input)])]

/**
 * Reads the phrases that start a stored routine. Some routines only have them in `config`, the
 * settings of their trigger.
 */
export function readTriggerPhrases(routine: Fields, config: Fields): readonly string[] {
  const phrases = splitTriggerPhrases(toTextOrEmpty(routine['trigger_aliases']))
  const configPhrases = config['aliases']
  if (phrases.length > 0 || !Array.isArray(configPhrases)) return phrases
  return configPhrases.filter((phrase) => typeof phrase === 'string')
}

const splitTriggerPhrases = (text: string) =>
  text
    .split(',')
    .map((phrase) => phrase.trim())
    .filter(Boolean)
