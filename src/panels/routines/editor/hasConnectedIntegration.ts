/**
 * Returns whether the user has connected an external service. `integrations` is an object from the
 * API response, with the service's name as the key and `true`, a string or an object as the value. If
 * the value is missing, empty or `false`, the service isn't connected.
 */
export function hasConnectedIntegration(integrations: unknown, key: string): boolean {
  if (
    typeof integrations !== 'object' ||
    integrations === null ||
    !Object.hasOwn(integrations, key)
  )
    return false
  const integrationStatus = (integrations as Record<string, unknown>)[key]
  if (typeof integrationStatus === 'string') return integrationStatus !== ''
  if (typeof integrationStatus === 'object' && integrationStatus !== null)
    return Object.keys(integrationStatus).length > 0
  return integrationStatus === true
}
