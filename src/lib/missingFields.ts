/** The fields that came with records of each kind. */
export type SeenRecords = Map<object, Set<string>>

export function noteFields(seen: SeenRecords, shape: object, fields: object): void {
  const came = seen.get(shape) ?? new Set()
  for (const name of Object.keys(fields)) came.add(name)
  seen.set(shape, came)
}

/**
 * For development: a field that the service has renamed reads as "nothing" in every record, without a
 * word. Each address says so once.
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
