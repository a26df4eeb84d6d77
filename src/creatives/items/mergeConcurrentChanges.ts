import { toObjectOrEmpty, isObjectWithFields, type Fields } from '../../lib/read.ts'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'

/** Groups of fields that are merged as one, such as `['colors', 'library.palette']`. */
export type FieldGroups = readonly (readonly string[])[]

/**
 * Applies the changes between `base` and `changed` to a newer state of the same record. Each field
 * is merged separately, including nested ones. A list is only replaced as a whole, and so are the
 * fields of each group in `groups`.
 */
export function mergeConcurrentChanges<Data extends object>(
  changed: Data,
  base: Data,
  newer: Data,
  groups: FieldGroups = [],
): Data {
  const merged = mergeValues(changed, base, newer)
  return groups.reduce<unknown>((result, group) => {
    const isChanged = group.some(
      (path) => !sameJsonContent(getValueAtPath(changed, path), getValueAtPath(base, path)),
    )
    const source = isChanged ? changed : newer
    return group.reduce(
      (record, path) => setValueAtPath(record, path.split('.'), getValueAtPath(source, path)),
      result,
    )
  }, merged) as Data
}

function mergeValues(changed: unknown, base: unknown, newer: unknown): unknown {
  if (sameJsonContent(changed, base)) return newer
  if (!isObjectWithFields(changed) || !isObjectWithFields(newer)) return changed
  const baseFields = toObjectOrEmpty(base)
  const names = new Set([...Object.keys(newer), ...Object.keys(changed)])
  return toObjectWithoutUndefined(
    [...names].map((name) => [name, mergeValues(changed[name], baseFields[name], newer[name])]),
  )
}

const getValueAtPath = (record: unknown, path: string): unknown =>
  path.split('.').reduce((value, name) => toObjectOrEmpty(value)[name], record)

function setValueAtPath(record: unknown, [name = '', ...rest]: string[], value: unknown): Fields {
  const fields = toObjectOrEmpty(record)
  // If a field should be removed but doesn't exist, return early. Otherwise, this could add an
  // empty nested object.
  if (value === undefined && fields[name] === undefined) return fields
  const inner = rest.length > 0 ? setValueAtPath(fields[name], rest, value) : value
  return toObjectWithoutUndefined(Object.entries({ ...fields, [name]: inner }))
}

const toObjectWithoutUndefined = (entries: [string, unknown][]): Fields =>
  Object.fromEntries(entries.filter(([, value]) => value !== undefined))
