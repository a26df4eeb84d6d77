import {
  isObjectWithFields,
  parseJsonIfText,
  parseNumericId,
  toTextOrEmpty,
  type Fields,
} from './convertJsonValues.ts'
import { createReader, readValueOrUndefined } from './createReader.ts'
import { readListItems, rememberReceivedFields } from './responseBeingRead.ts'

export * from './convertJsonValues.ts'

/**
 * Readers check what the service sends. They accept any value and never throw.
 *
 * A record is described by its fields, and its type is inferred from them:
 *
 *     const readPlanSupply = object({ id, name: text, due_at: optional(text), tags: list(text) })
 *     type Supply = Read<typeof readPlanSupply>
 *
 * If a field is missing, null or of another type, it gets an empty value: '', 0, false, [] or, with
 * `optional`, null. A record without an id is left out, and the rest of its list stays. Fields that
 * aren't described are kept, because whole records are sent back to the service.
 */
export type Reader<Value> = (value: unknown) => Value

export type Read<Of extends Reader<unknown>> = Exclude<ReturnType<Of>, undefined>

// In each reader below, the second function returns the empty value.

/** Text to display. Numbers are converted to text. */
export const text = createReader(
  (value) =>
    typeof value === 'string' || typeof value === 'number'
      ? String(value).replace(TEXT_DIRECTION_MARKS, '')
      : undefined,
  () => '',
)

/**
 * Matches invisible characters that force a text direction. They are removed, because they would
 * reverse the text that follows, such as a price.
 */
const TEXT_DIRECTION_MARKS = /[\u202d\u202e]/g

/**
 * Reads a calendar day such as "2026-12-22". If the service also sends a time, it is ignored,
 * because converting it to the device's time zone could change the day.
 */
export const dateWithoutTime = (value: unknown): string => text(value).slice(0, 10)

/** Reads a number, also if it is sent as text, such as the amount "2.50". */
export const number = createReader(
  (value) => {
    const isEmpty = toTextOrEmpty(value).trim() === ''
    return !isEmpty && Number.isFinite(Number(value)) ? Number(value) : undefined
  },
  () => 0,
)

/** Reads true or false, also if it is sent as 1 or 0, as databases store it. */
export const flag = createReader(
  (value) => {
    if (value === true || value === 1 || value === '1' || value === 'true') return true
    return value === false || value === 0 || value === '0' || value === 'false' ? false : undefined
  },
  () => false,
)

/** Reads the numeric id of a record. */
export const id = createReader(
  (value) => parseNumericId(value) ?? undefined,
  () => undefined,
)

/** Reads the id of a record that is identified by text, such as a key. */
export const textId = createReader(
  (value) => toTextOrEmpty(value) || undefined,
  () => undefined,
)

/**
 * Reads an id that can be a number or text. It is converted to a uniform format, so that it can be
 * compared with ids from other responses.
 */
export const anyId = createReader(
  (value) => parseNumericId(value) ?? textId(value),
  () => undefined,
)

/**
 * Reads an id exactly as it was sent, for request bodies. Other responses may contain the same id
 * as a number or as text, so compare it with `String(…)`.
 */
export const idAsIs = createReader(
  (value) => (toTextOrEmpty(value) ? (value as string | number) : undefined),
  () => undefined,
)

/** Reads a value that is sent back exactly as it was received, such as the version of a record. */
export const readAnyValue = (value: unknown): NonNullable<unknown> | null => value ?? null

/**
 * Reads a text that must be one of the given words, such as a status. Other values are replaced by
 * the first word.
 */
export const oneOf = <const Word extends string>(...words: [Word, ...Word[]]) =>
  createReader(
    (value) => words.find((word) => word === value),
    () => words[0],
  )

/** Makes a field optional: the result is null if the value is missing or of another type. */
export const optional = <Value>(read: Reader<Value>): Reader<Exclude<Value, undefined> | null> =>
  createReader(
    (value) => readValueOrUndefined(read, value) ?? null,
    () => null,
  )

/**
 * Sets a default for a field, used if its value is missing or of another type:
 * `withDefault(number, 3)`.
 */
export const withDefault = <Value>(
  read: Reader<Value>,
  defaultValue: Exclude<Value, undefined>,
): Reader<Exclude<Value, undefined>> =>
  createReader(
    (value) => readValueOrUndefined(read, value),
    () => defaultValue,
  )

/** Reads a list with `read` for each item. Leaves out items that `read` doesn't accept. */
export const list = <Value>(read: Reader<Value>): Reader<Exclude<Value, undefined>[]> =>
  createReader(
    (value) =>
      Array.isArray(value)
        ? readListItems(value, (item) => readValueOrUndefined(read, item))
        : undefined,
    () => [],
  )

/**
 * Reads an object whose keys the service chooses: `{ open: 3, done: 12 }`. If the keys are 0, 1, 2
 * …, the service may send a list instead.
 */
export const dictionary = <Value>(
  read: Reader<Value>,
): Reader<Record<string, Exclude<Value, undefined>>> =>
  createReader(
    (value) => {
      if (typeof value !== 'object' || value === null) return undefined
      const validItems: [string, Exclude<Value, undefined>][] = []
      for (const [name, item] of Object.entries(value)) {
        const validItem = readValueOrUndefined(read, item)
        if (validItem !== undefined) validItems.push([name, validItem])
      }
      return Object.fromEntries(validItems)
    },
    () => ({}),
  )

/**
 * Reads an object with these fields. Returns undefined if a field without an empty value, such as an
 * id, is missing.
 */
export function object<Shape extends RecordShape>(shape: Shape) {
  const readers = Object.entries(shape)
  function readFields(fields: Fields): RecordOf<Shape> | undefined {
    const result = { ...fields }
    for (const [name, readField] of readers) {
      const value = readField(fields[name])
      if (value === undefined) return undefined
      result[name] = value
    }
    return result as RecordOf<Shape>
  }
  const reader = createReader(
    (value) => {
      if (!isObjectWithFields(value)) return undefined
      // During development, this warns if the service has renamed a field.
      rememberReceivedFields(shape, value)
      return readFields(value)
    },
    () => readFields({}) as NoRecordOf<Shape>,
  )
  return Object.assign(reader, { shape })
}

/**
 * Adds the record as the service sent it, in the field `sent`. Use it if the original has to be
 * sent back unchanged.
 */
export const withSent =
  <Value extends object>(read: Reader<Value | undefined>) =>
  (sent: unknown) => {
    const validValue = readValueOrUndefined(read, sent)
    return validValue && { ...validValue, sent: sent as Fields }
  }

/** Reads an object whose fields are all optional, such as settings. Missing fields are left out. */
export const partialObject = <Shape extends RecordShape>(
  shape: Shape,
): Reader<Partial<RecordOf<Shape>>> =>
  createReader(
    (value) => {
      if (!isObjectWithFields(value)) return undefined
      const validFields: [string, unknown][] = []
      for (const [name, fieldValue] of Object.entries(value)) {
        const readField = Object.hasOwn(shape, name) ? shape[name] : undefined
        // Fields that aren't described are kept as they are, even if they are undefined.
        const validValue = readField ? readValueOrUndefined(readField, fieldValue) : fieldValue
        if (!readField || validValue !== undefined) validFields.push([name, validValue])
      }
      return Object.fromEntries(validFields) as Partial<RecordOf<Shape>>
    },
    () => ({}),
  )

/** Reads a value that may also be sent as JSON text: `attendees: jsonText(list(text))`. */
export const jsonText =
  <Value>(read: Reader<Value>): Reader<Value> =>
  (value) =>
    read(parseJsonIfText(value))

/** Returns whether `recordReader` reads this field of a response. */
export const hasReaderForField = (recordReader: unknown, field: string): boolean =>
  field in ((recordReader as { shape?: object } | undefined)?.shape ?? {})

type RecordShape = Record<string, Reader<unknown>>

/**
 * Type of the record that an object of readers returns: `{ name: string }` for `{ name: text }`.
 * Because of `infer`, editors and error messages show the types of the fields instead of their
 * readers.
 */
type RecordOf<Shape extends RecordShape> = Shape extends infer Known extends RecordShape
  ? { [Name in keyof Known]: Read<Known[Name]> }
  : never

/**
 * Type of the result if a record is missing in a response: undefined for a record with an id, and
 * otherwise a record with empty values.
 */
type NoRecordOf<Shape extends RecordShape> =
  undefined extends ReturnType<Shape[keyof Shape]> ? undefined : RecordOf<Shape>
