import { fieldsOf, isFields, type Fields } from '../../lib/read.ts'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'

/** Fields that belong together, such as `['colors', 'library.palette']`. */
export type FieldGroups = readonly (readonly string[])[]

/**
 * Applies the changes since `base` to a newer state of the same record. Each field is merged
 * separately, including nested ones. Lists and groups are treated as one field.
 */
export function mergeChanges<Data extends object>(
  changed: Data,
  base: Data,
  newer: Data,
  groups: FieldGroups = [],
): Data {
  const merged = merge(changed, base, newer)
  return groups.reduce<unknown>((result, group) => {
    const isChanged = group.some((path) => !sameJsonContent(at(changed, path), at(base, path)))
    const source = isChanged ? changed : newer
    return group.reduce((record, path) => put(record, path.split('.'), at(source, path)), result)
  }, merged) as Data
}

function merge(changed: unknown, base: unknown, newer: unknown): unknown {
  if (sameJsonContent(changed, base)) return newer
  if (!isFields(changed) || !isFields(newer)) return changed
  const before = fieldsOf(base)
  const names = new Set([...Object.keys(newer), ...Object.keys(changed)])
  return withoutGaps(
    [...names].map((name) => [name, merge(changed[name], before[name], newer[name])]),
  )
}

const at = (record: unknown, path: string): unknown =>
  path.split('.').reduce((value, name) => fieldsOf(value)[name], record)

function put(record: unknown, [name = '', ...rest]: string[], value: unknown): Fields {
  const fields = fieldsOf(record)
  // Don't create an object for a missing value.
  if (value === undefined && fields[name] === undefined) return fields
  const inner = rest.length > 0 ? put(fields[name], rest, value) : value
  return withoutGaps(Object.entries({ ...fields, [name]: inner }))
}

const withoutGaps = (entries: [string, unknown][]): Fields =>
  Object.fromEntries(entries.filter(([, value]) => value !== undefined))
