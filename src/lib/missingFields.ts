/** For each kind of record, the names of the fields that the service has sent. */
export type ReceivedFields = Map<object, Set<string>>

export function rememberReceivedFieldNames(
  receivedFields: ReceivedFields,
  expectedFields: object,
  fields: object,
): void {
  const names = receivedFields.get(expectedFields) ?? new Set()
  for (const name of Object.keys(fields)) names.add(name)
  receivedFields.set(expectedFields, names)
}

/**
 * Logs a warning during development if a field was missing in all records of a response. If the
 * service renames a field, it would otherwise be empty everywhere without any error. Warns once for
 * each endpoint.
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
