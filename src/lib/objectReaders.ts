import { isObjectWithFields, type Fields } from './convertJsonValues.ts'
import { createReader, readValueOrUndefined } from './createReader.ts'
import type { Read, Reader } from './read.ts'
import { rememberReceivedFields } from './responseBeingRead.ts'

/**
 * Reads an object with these fields. If it is missing, its fields get their empty values. An id has
 * none, so an object without its id is undefined:
 *
 *     object({ name: text })(null) // { name: '' }
 *     object({ id, name: text })(null) // undefined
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
    // The result if the object is missing.
    () => readFields({}) as MissingRecordOf<Shape>,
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
        if (!readField) {
          // Fields that aren't described are kept as they are.
          validFields.push([name, fieldValue])
          continue
        }
        const validValue = readValueOrUndefined(readField, fieldValue)
        if (validValue !== undefined) validFields.push([name, validValue])
      }
      return Object.fromEntries(validFields) as Partial<RecordOf<Shape>>
    },
    () => ({}),
  )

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

/** Type of the result of `object` if the object is missing: see the examples there. */
type MissingRecordOf<Shape extends RecordShape> =
  undefined extends ReturnType<Shape[keyof Shape]> ? undefined : RecordOf<Shape>
