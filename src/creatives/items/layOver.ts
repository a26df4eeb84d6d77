import { fieldsOf, isFields, type Fields } from '../../lib/read.ts'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'

/** Fields that only fit together, such as `['colors', 'library.palette']`. */
export type FieldGroups = readonly (readonly string[])[]

/**
 * What was changed since `known`, laid over a newer state of the same record. Each field counts by
 * itself, those of records within it too; a list is one field, and so is a group.
 */
export function layOver<Data extends object>(
  changed: Data,
  known: Data,
  newer: Data,
  groups: FieldGroups = [],
): Data {
  const merged = merge(changed, known, newer)
  return groups.reduce<unknown>((result, group) => {
    const isChanged = group.some((path) => !sameJsonContent(at(changed, path), at(known, path)))
    const source = isChanged ? changed : newer
    return group.reduce((record, path) => put(record, path.split('.'), at(source, path)), result)
  }, merged) as Data
}

function merge(changed: unknown, known: unknown, newer: unknown): unknown {
  if (sameJsonContent(changed, known)) return newer
  if (!isFields(changed) || !isFields(newer)) return changed
  const before = fieldsOf(known)
  const names = new Set([...Object.keys(newer), ...Object.keys(changed)])
  return withoutGaps(
    [...names].map((name) => [name, merge(changed[name], before[name], newer[name])]),
  )
}

const at = (record: unknown, path: string): unknown =>
  path.split('.').reduce((value, name) => fieldsOf(value)[name], record)

function put(record: unknown, [name = '', ...rest]: string[], value: unknown): Fields {
  const fields = fieldsOf(record)
  const inner = rest.length > 0 ? put(fields[name], rest, value) : value
  return withoutGaps(Object.entries({ ...fields, [name]: inner }))
}

const withoutGaps = (entries: [string, unknown][]): Fields =>
  Object.fromEntries(entries.filter(([, value]) => value !== undefined))
