import type { Reader } from './read.ts'

/**
 * Readers also have a variant without the empty value: `text(null)` is '', and
 * `text.readOrUndefined(null)` is undefined. `optional` and `list` need to know whether there is a
 * value.
 */
interface ReaderWithEmptyValue<Value, Empty> extends Reader<Value | Empty> {
  /** Returns undefined if the value is missing or of another type. */
  readOrUndefined: Reader<Value | undefined>
}

/**
 * Creates a reader from a function that returns undefined for a missing or invalid value. The
 * reader then returns the empty value instead. For ids, the empty value is undefined, so that
 * records without one are left out.
 */
export function createReader<Value, Empty>(
  readOrUndefined: Reader<Value | undefined>,
  getEmptyValue: () => Empty,
): ReaderWithEmptyValue<Value, Empty> {
  return Object.assign((value: unknown) => readOrUndefined(value) ?? getEmptyValue(), {
    readOrUndefined,
  })
}

/**
 * Reads a value, or returns undefined if it is missing or of another type. Readers that are plain
 * functions, such as `dateWithoutTime`, have no `readOrUndefined`. They are only called if there is
 * a value, because they would return an empty one.
 */
export function readValueOrUndefined<Value>(read: Reader<Value>, value: unknown) {
  const { readOrUndefined } = read as Partial<
    ReaderWithEmptyValue<Exclude<Value, undefined>, Value>
  >
  if (readOrUndefined) return readOrUndefined(value)
  if (value === null || value === undefined) return undefined
  return read(value) as Exclude<Value, undefined> | undefined
}
