import { isResourceName, type Resource } from '../../kit/context/index.ts'
import type { UiEvent } from '../../lib/uiEvents.ts'

const SAME_OPERATION_MS = 5000
const REFRESH_AFTER_CHANGE_MS = 1500

/**
 * Creates a function that returns which data has to be reloaded after an event. The service can
 * report the same change several times, for example in the stream and in the final response. Only
 * the first report counts.
 */
export function createStaleResourceFinder(now: () => number = Date.now) {
  const changedAt = new Map<string, number>()
  const acceptedAt = new Map<string, number>()

  function rememberReportAndCheckIfRepeated(
    kind: string,
    operation: unknown,
    resource: string,
  ): boolean {
    if (typeof operation !== 'string' || !operation) return false
    const key = JSON.stringify([kind, operation, resource])
    if (acceptedAt.has(key)) return true
    acceptedAt.set(key, now())
    return false
  }

  return (event: UiEvent): Resource[] => {
    for (const [key, time] of acceptedAt)
      if (now() - time > SAME_OPERATION_MS) acceptedAt.delete(key)

    if (event.type === 'panel_refresh') {
      const resource = event.panel === 'tasks' ? 'daily_tasks' : (event.panel ?? '')
      const sinceChange = now() - (changedAt.get(resource) ?? -Infinity)
      const isNewChange = sinceChange > REFRESH_AFTER_CHANGE_MS
      return isResourceName(resource) &&
        isNewChange &&
        !rememberReportAndCheckIfRepeated('refresh', event.operation_id, resource)
        ? [resource]
        : []
    }
    if (event.type !== 'resource_changed' && event.type !== 'resource_deleted') return []
    const newResources = getChangedResources(event).filter(
      (resource) => !rememberReportAndCheckIfRepeated('change', event.operation_id, resource),
    )
    for (const resource of newResources) changedAt.set(resource, now())
    return newResources
  }
}

function getChangedResources({ panels, domain }: UiEvent): Resource[] {
  const named: unknown[] = Array.isArray(panels)
    ? panels
    : domain === 'email_preferences'
      ? [domain]
      : []
  return [...new Set(named.filter(isResourceName))]
}
