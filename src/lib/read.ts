import { noteFields, tellMissing, type SeenRecords } from './missingFields.ts'

/**
 * Readers for what the service sends: they take anything and never throw.
 *
 * A record is described by its fields, and its type comes from there:
 *
 *     const readSupply = record({ id, name: text, due_at: maybe(text), tags: list(text) })
 *     type Supply = Read<typeof readSupply>
 *
 * What is absent, null or of another kind becomes the field's own "nothing": '', 0, false, [] or, with
 * `maybe`, null. A record without what identifies it is left out, and the rest of its list stays.
 * Fields that aren't described are kept, since whole records go back to the service.
 */
export type Reader<Value> = (value: unknown) => Value

export type Read<Of extends Reader<unknown>> = Exclude<ReturnType<Of>, undefined>

/** For people to read. Numbers are texts, too. */
export const text = exact(
  (value) =>
    typeof value === 'string' || typeof value === 'number'
      ? String(value).replace(TURNING, '')
      : undefined,
  () => '',
)

/** Marks that force a direction: they would turn what stands behind a name, such as its price. */
const TURNING = /[\u202d\u202e]/g

/** "2026-12-22", whatever time of day is stored with it: a calendar day is the same everywhere. */
export const day = (value: unknown): string => text(value).slice(0, 10)

/** Amounts often come as texts: "2.50". */
export const number = exact(
  (value) => {
    const isNumber = typeof value === 'number' || (typeof value === 'string' && value.trim() !== '')
    return isNumber && Number.isFinite(Number(value)) ? Number(value) : undefined
  },
  () => 0,
)

/** Databases write 1 and 0. */
export const flag = exact(
  (value) => {
    if (value === true || value === 1 || value === '1' || value === 'true') return true
    return value === false || value === 0 || value === '0' || value === 'false' ? false : undefined
  },
  () => false,
)

/** The number that identifies a record. */
export const id = exact(
  (value) => idOf(value) ?? undefined,
  () => undefined,
)

/** The same where a text does, such as a key. */
export const textId = exact(
  (value) => textOf(value) || undefined,
  () => undefined,
)

/** A number or a text, in one form: it can be compared with ids from elsewhere. */
export const anyId = exact(
  (value) => idOf(value) ?? textId(value),
  () => undefined,
)

/**
 * To the letter, for what goes back in a body. Another answer may write the same id otherwise: compare with
 * `String(…)`.
 */
export const idAsIs = exact(
  (value) => (textOf(value) ? (value as string | number) : undefined),
  () => undefined,
)

/** What goes back to the service to the letter, such as a version. */
export const asIs = (value: unknown): NonNullable<unknown> | null => value ?? null

/** One of a few words; the first stands for all that aren't among them. */
export const oneOf = <const Word extends string>(...words: [Word, ...Word[]]) =>
  exact(
    (value) => words.find((word) => word === value),
    () => words[0],
  )

/** Null for what isn't there or is of another kind. */
export const maybe = <Value>(read: Reader<Value>): Reader<Exclude<Value, undefined> | null> =>
  exact(
    (value) => readExactly(read, value) ?? null,
    () => null,
  )

/** The same with another "nothing": `withDefault(number, 3)`. */
export const withDefault = <Value>(
  read: Reader<Value>,
  usual: Exclude<Value, undefined>,
): Reader<Exclude<Value, undefined>> =>
  exact(
    (value) => readExactly(read, value),
    () => usual,
  )

/** What is none of its kind is left out. */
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
 * Values under names that the service chooses: `{ open: 3, done: 12 }`. Where these are 0, 1, 2 … it may
 * send a list.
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

/** Keeps beside what is read of a record how it came, for what goes back whole and to the letter. */
export const withSent =
  <Value extends object>(read: Reader<Value | undefined>) =>
  (sent: unknown) => {
    const known = readExactly(read, sent)
    return known && { ...known, sent: sent as Fields }
  }

/** Settings of which any may be missing: those stay away, and the others are read. */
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

/** Whether it makes out this field of an answer by itself. */
export const describes = (read: unknown, field: string): boolean =>
  field in ((read as { shape?: object } | undefined)?.shape ?? {})

/**
 * A whole answer of the service, from `address`. Undefined also where a list in it has records of which
 * none can be read: that is a fault, and never "none".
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
 * How many lists the reader is in: only those of a whole answer itself are at 0, since what an item
 * lacks concerns that item alone.
 */
let depth = 1
let isLost = false
let seen: SeenRecords | null = null

type Description = Record<string, Reader<unknown>>

/** Inferred once more, so that editors and errors show the fields in place of their readers. */
type RecordOf<Shape extends Description> = Shape extends infer Known extends Description
  ? { [Name in keyof Known]: Read<Known[Name]> }
  : never

/** Only a record that has to be identified can be missing as a whole. */
type NoRecordOf<Shape extends Description> =
  undefined extends ReturnType<Shape[keyof Shape]> ? undefined : RecordOf<Shape>

/** Has a "nothing", and can tell it from the same value that was really sent. */
interface ExactReader<Value, Nothing> extends Reader<Value | Nothing> {
  /** Undefined for what is of another kind. */
  exactly: Reader<Value | undefined>
}

function exact<Value, Nothing>(
  exactly: Reader<Value | undefined>,
  nothing: () => Nothing,
): ExactReader<Value, Nothing> {
  return Object.assign((value: unknown) => exactly(value) ?? nothing(), { exactly })
}

/** A plain function is a reader, too: it isn't asked about what isn't there. */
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

/** What is no record counts as an empty one. */
export const fieldsOf = (value: unknown): Fields => (isFields(value) ? value : {})

export const listOf = <Item>(value: unknown): Item[] => (Array.isArray(value) ? value : [])

/** A list of records, whatever is missing or strange in it. */
export const recordsOf = (value: unknown): Fields[] => listOf(value).map(fieldsOf)

/** A single text as it came, to the letter. */
export const textOf = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : ''

/** "12" is 12, but "012" and "1e3" are texts that name something else. */
export function idOf(value: unknown): number | null {
  const known = Number(textOf(value))
  return Number.isSafeInteger(known) && known > 0 && String(known) === textOf(value) ? known : null
}

/** The value of a JSON text, and null for a text that is none. What isn't a text stands as it came. */
export function parseJsonText(value: unknown): unknown {
  if (typeof value !== 'string') return value
  try {
    return JSON.parse(value)
  } catch {
    return null
  }
}

/** For what also comes as its JSON text: `attendees: jsonText(list(text))`. */
export const jsonText =
  <Value>(read: Reader<Value>): Reader<Value> =>
  (value) =>
    read(parseJsonText(value))

export function parseFields(json: string): Fields | null {
  const value = parseJsonText(json)
  return isFields(value) ? value : null
}
