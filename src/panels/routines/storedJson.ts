import {
  parseJsonIfText,
  parseJsonObjectOrNull,
  toArrayOrEmpty,
  toObjectOrEmpty,
  type Fields,
} from '../../lib/read.ts'

/**
 * Reads settings that are stored as an object or as its JSON. Returns an empty object if they are
 * invalid.
 */
export const readObjectOrJson = (value: unknown): Fields =>
  typeof value === 'string' ? (parseJsonObjectOrNull(value) ?? {}) : toObjectOrEmpty(value)

/** Reads a list of texts that may be stored as JSON. */
export const readStringsFromListOrJson = (value: unknown): string[] =>
  toArrayOrEmpty(parseJsonIfText(value)).filter((entry) => typeof entry === 'string')
