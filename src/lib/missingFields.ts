/** The fields that were received, by the kind of record. */
export type ReceivedFields = Map<object, Set<string>>

export function recordReceivedFields(
  receivedFields: ReceivedFields,
  shape: object,
  fields: object,
): void {
  const names = receivedFields.get(shape) ?? new Set()
  for (const name of Object.keys(fields)) names.add(name)
  receivedFields.set(shape, names)
}

/**
 * Warns during development about fields that were missing in all records. If the service renames a
 * field, it would otherwise be empty everywhere without any error. Each address warns once.
 */
export function warnAboutMissingFields(receivedFields: ReceivedFields, address: string): void {
  const missing = [...receivedFields].flatMap(([shape, names]) =>
    Object.keys(shape).filter((name) => !names.has(name)),
  )
  const endpoint = address.replaceAll(/\d+|\?.*/g, '…')
  if (missing.length === 0 || warnedEndpoints.has(endpoint)) return
  warnedEndpoints.add(endpoint)
  console.warn(`${endpoint} has sent no ${missing.join(', ')}`)
}

const warnedEndpoints = new Set<string>()
