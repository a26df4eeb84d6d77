/** The fields that were received, by the kind of record. */
export type SeenRecords = Map<object, Set<string>>

export function noteFields(seen: SeenRecords, shape: object, fields: object): void {
  const came = seen.get(shape) ?? new Set()
  for (const name of Object.keys(fields)) came.add(name)
  seen.set(shape, came)
}

/**
 * Warns during development about fields that were missing in all records. If the service renames a
 * field, it would otherwise be empty everywhere without any error. Each address warns once.
 */
export function tellMissing(seen: SeenRecords, address: string): void {
  const missing = [...seen].flatMap(([shape, came]) =>
    Object.keys(shape).filter((name) => !came.has(name)),
  )
  const place = address.replaceAll(/\d+|\?.*/g, '…')
  if (missing.length === 0 || told.has(place)) return
  told.add(place)
  console.warn(`${place} has sent no ${missing.join(', ')}`)
}

const told = new Set<string>()
