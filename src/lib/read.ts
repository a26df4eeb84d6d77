import { noteFields, tellMissing, type SeenRecords } from './missingFields.ts'

/**
 * Readers check what the service sends. They accept any value and never throw.
 *
 * A record is described by its fields, and its type is inferred from them:
 *
 *     const readSupply = record({ id, name: text, due_at: maybe(text), tags: list(text) })
 *     type Supply = Read<typeof readSupply>
 *
 * If a field is missing, null or of another type, it gets an empty value: '', 0, false, [] or, with
 * `maybe`, null. A record without an id is left out, and the rest of its list stays. Fields that
 * aren't described are kept, because whole records are sent back to the service.
 */
export type Reader<Value> = (value: unknown) => Value

export type Read<Of extends Reader<unknown>> = Exclude<ReturnType<Of>, undefined>

/** Text to display. Numbers are converted to text. */
export const text = exact(
  (value) =>
    typeof value === 'string' || typeof value === 'number'
      ? String(value).replace(TURNING, '')
      : undefined,
  () => '',
)

/** Characters that force a text direction, and would reverse what follows, such as a price. */
const TURNING = /[\u202d\u202e]/g

/**
 * A day such as "2026-12-22". A time that is stored with it is dropped, because a calendar day is
 * the same in all time zones.
 */
export const day = (value: unknown): string => text(value).slice(0, 10)

/** Amounts are often sent as text: "2.50". */
export const number = exact(
  (value) => {
    const isNumber = typeof value === 'number' || (typeof value === 'string' && value.trim() !== '')
    return isNumber && Number.isFinite(Number(value)) ? Number(value) : undefined
  },
  () => 0,
)

/** Databases use 1 and 0. */
export const flag = exact(
  (value) => {
    if (value === true || value === 1 || value === '1' || value === 'true') return true
    return value === false || value === 0 || value === '0' || value === 'false' ? false : undefined
  },
  () => false,
)

/** The numeric id of a record. */
export const id = exact(
  (value) => idOf(value) ?? undefined,
  () => undefined,
)

/** The id of a record that is identified by text, such as a key. */
export const textId = exact(
  (value) => textOf(value) || undefined,
  () => undefined,
)

/** A number or text in a uniform format, which can be compared with ids from other responses. */
export const anyId = exact(
  (value) => idOf(value) ?? textId(value),
  () => undefined,
)

/**
 * The id exactly as it was sent, for request bodies. Other responses may contain it as a number or
 * as text, so compare it with `String(…)`.
 */
export const idAsIs = exact(
  (value) => (textOf(value) ? (value as string | number) : undefined),
  () => undefined,
)

/** A value that is sent back exactly as it was received, such as a version. */
export const asIs = (value: unknown): NonNullable<unknown> | null => value ?? null

/** One of a few words. Other values are replaced by the first one. */
export const oneOf = <const Word extends string>(...words: [Word, ...Word[]]) =>
  exact(
    (value) => words.find((word) => word === value),
    () => words[0],
  )

/** Null if the value is missing or of another type. */
export const maybe = <Value>(read: Reader<Value>): Reader<Exclude<Value, undefined> | null> =>
  exact(
    (value) => readExactly(read, value) ?? null,
    () => null,
  )

/** Replaces a value that is missing or of another type: `withDefault(number, 3)`. */
export const withDefault = <Value>(
  read: Reader<Value>,
  usual: Exclude<Value, undefined>,
): Reader<Exclude<Value, undefined>> =>
  exact(
    (value) => readExactly(read, value),
    () => usual,
  )

/** Items of another type are left out. */
export const list = <Value>(read: Reader<Value>): Reader<Exclude<Value, undefined>[]> =>
  exact(
    (value) => (Array.isArray(value) ? itemsOf(read, value) : undefined),
    () => [],
  )

function itemsOf<Value>(read: Reader<Value>, values: readonly unknown[]) {
  depth += 1
  const items = values.flatMap((value) => found(read, value))
  depth -= 1
  if (depth === 0 && items.length === 0 && values.some(isFields)) isLost = true
  return items
}

/**
 * Values with names that the service chooses: `{ open: 3, done: 12 }`. If the names are 0, 1, 2 …,
 * the service may send a list.
 */
export const dictionary = <Value>(
  read: Reader<Value>,
): Reader<Record<string, Exclude<Value, undefined>>> =>
  exact(
    (value) => {
      if (typeof value !== 'object' || value === null) return undefined
      const entries = Object.entries(value)
      return Object.fromEntries(
        entries.flatMap(([name, item]) => found(read, item).map((one) => [name, one] as const)),
      )
    },
    () => ({}),
  )

export function record<Shape extends Description>(shape: Shape) {
  const readers = Object.entries(shape)
  function read(fields: Fields): RecordOf<Shape> | undefined {
    const result = { ...fields }
    for (const [name, readField] of readers) {
      const value = readField(fields[name])
      if (value === undefined) return undefined
      result[name] = value
    }
    return result as RecordOf<Shape>
  }
  function exactly(value: unknown) {
    if (!isFields(value)) return undefined
    if (seen && import.meta.env.MODE === 'development') noteFields(seen, shape, value)
    return read(value)
  }
  const reader = exact(exactly, () => read({}) as NoRecordOf<Shape>)
  return Object.assign(reader, { shape })
}

/** Adds the original record as `sent`, if it has to be sent back unchanged. */
export const withSent =
  <Value extends object>(read: Reader<Value | undefined>) =>
  (sent: unknown) => {
    const known = readExactly(read, sent)
    return known && { ...known, sent: sent as Fields }
  }

/** Settings that are all optional. Missing ones are left out, and the others are read. */
export const settings = <Shape extends Description>(
  shape: Shape,
): Reader<Partial<RecordOf<Shape>>> =>
  exact(
    (value) => {
      if (!isFields(value)) return undefined
      const read = Object.entries(value).flatMap(([name, item]) => {
        const reader = Object.hasOwn(shape, name) ? shape[name] : undefined
        return (reader ? found(reader, item) : [item]).map((one) => [name, one] as const)
      })
      return Object.fromEntries(read) as Partial<RecordOf<Shape>>
    },
    () => ({}),
  )

/** Whether the reader handles this field of a response itself. */
export const describes = (read: unknown, field: string): boolean =>
  field in ((read as { shape?: object } | undefined)?.shape ?? {})

/**
 * Reads a whole response from `address`. It is also undefined if a list in it contains records, but
 * none of them can be read: that is an error, and must not look like an empty list.
 */
export function readWhole<Value>(
  read: Reader<Value>,
  value: unknown,
  address: string,
): Value | undefined {
  depth = 0
  isLost = false
  if (import.meta.env.MODE === 'development') seen = new Map()
  try {
    const result = read(value)
    return isLost ? undefined : result
  } finally {
    depth = 1
    if (seen && import.meta.env.MODE === 'development') tellMissing(seen, address)
    seen = null
  }
}

/**
 * How many lists the reader is in. Only lists at depth 0 can make the whole response unreadable,
 * because a problem within an item affects only that item.
 */
let depth = 1
let isLost = false
let seen: SeenRecords | null = null

type Description = Record<string, Reader<unknown>>

/** Inferred again, so that editors and error messages show fields instead of readers. */
type RecordOf<Shape extends Description> = Shape extends infer Known extends Description
  ? { [Name in keyof Known]: Read<Known[Name]> }
  : never

/** Only a record with an id can be undefined. */
type NoRecordOf<Shape extends Description> =
  undefined extends ReturnType<Shape[keyof Shape]> ? undefined : RecordOf<Shape>

/** A reader that can distinguish its empty value from the same value in the response. */
interface ExactReader<Value, Nothing> extends Reader<Value | Nothing> {
  /** Undefined if the value is missing or of another type. */
  exactly: Reader<Value | undefined>
}

function exact<Value, Nothing>(
  exactly: Reader<Value | undefined>,
  nothing: () => Nothing,
): ExactReader<Value, Nothing> {
  return Object.assign((value: unknown) => exactly(value) ?? nothing(), { exactly })
}

/** A plain function is a reader, too. It isn't called for missing values. */
function readExactly<Value>(read: Reader<Value>, value: unknown) {
  const { exactly } = read as Partial<ExactReader<Exclude<Value, undefined>, Value>>
  if (exactly) return exactly(value)
  return value === null || value === undefined
    ? undefined
    : (read(value) as Exclude<Value, undefined> | undefined)
}

function found<Value>(read: Reader<Value>, value: unknown): Exclude<Value, undefined>[] {
  const item = readExactly(read, value)
  return item === undefined ? [] : [item]
}

export type Fields = Record<string, unknown>

export const isFields = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** Returns an empty object for anything that isn't one. */
export const fieldsOf = (value: unknown): Fields => (isFields(value) ? value : {})

export const listOf = <Item>(value: unknown): Item[] => (Array.isArray(value) ? value : [])

/** Returns a list of objects, whatever the value is. Invalid items become empty objects. */
export const recordsOf = (value: unknown): Fields[] => listOf(value).map(fieldsOf)

/** Returns text exactly as it was sent, and an empty text for anything but text and numbers. */
export const textOf = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : ''

/** "12" is 12, but "012" and "1e3" are text ids. */
export function idOf(value: unknown): number | null {
  const known = Number(textOf(value))
  return Number.isSafeInteger(known) && known > 0 && String(known) === textOf(value) ? known : null
}

/**
 * Parses JSON, and returns null if it is invalid. Values other than text are returned unchanged.
 */
export function parseJsonText(value: unknown): unknown {
  if (typeof value !== 'string') return value
  try {
    return JSON.parse(value)
  } catch {
    return null
  }
}

/** For values that may also be sent as JSON text: `attendees: jsonText(list(text))`. */
export const jsonText =
  <Value>(read: Reader<Value>): Reader<Value> =>
  (value) =>
    read(parseJsonText(value))

export function parseFields(json: string): Fields | null {
  const value = parseJsonText(json)
  return isFields(value) ? value : null
}
