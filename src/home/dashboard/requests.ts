import { createHttpClient } from '../../lib/http.ts'
import { toObjectOrEmpty, type Fields } from '../../lib/read.ts'
import { createIdempotentClient } from '../../lib/retryIds.ts'
import type { Dashboard } from './createDashboardStore.ts'
import { getDashboardSection, type Preferences } from './records.ts'

const request = createHttpClient({
  sendsXhrHeader: true,
  errorMessageSources: ['error'],
  fallbackMessage: (status) => `Could not save Dashboard (HTTP ${status}).`,
  isSuccess: ({ error }) => !error,
})

/**
 * Timeout for saving preferences. Saves are sent one after the other, so one that hangs would
 * otherwise block all later ones.
 */
const SAVE_TIMEOUT_MS = 30_000
/**
 * Timeout for reloading preferences. It's short, because the user waits for this request after each
 * save.
 */
const READ_TIMEOUT_MS = 10_000

const idempotentRequest = createIdempotentClient(request)

let lastSave: Promise<unknown> = Promise.resolve()

/**
 * Saves preferences and updates the dashboard with the response. Requests are sent one after the
 * other, so that the last change wins.
 */
export function saveDashboardPreferences(
  dashboard: Dashboard,
  json: Record<string, unknown>,
  errorMessage?: string,
): Promise<Preferences | undefined> {
  // Prevent a new layout from being saved twice if the first response was lost.
  const send = json['create_custom_preset'] ? idempotentRequest.create : request
  const sendDashboardPreferences = async () => {
    const { preferences } = await send('/api/dashboard/preferences', {
      method: 'PUT',
      json,
      timeoutMs: SAVE_TIMEOUT_MS,
      ...(errorMessage && { fallbackMessage: errorMessage }),
    })
    if (!preferences) return undefined
    // The response may contain only some preferences, so merge it into the loaded ones. Don't rely
    // on dashboard requests that are already pending, because their responses may still contain the
    // old preferences.
    dashboard.setState(({ sections, saveCount }) => {
      if (!sections) return {}
      const mergedPreferences = {
        ...toObjectOrEmpty(sections.preferences),
        ...toObjectOrEmpty(preferences),
      }
      return { saveCount: saveCount + 1, sections: { ...sections, preferences: mergedPreferences } }
    })
    return getDashboardSection({ preferences }, 'preferences')
  }
  const saved = lastSave.then(sendDashboardPreferences)
  lastSave = saved.catch(() => {})
  return saved
}

/**
 * Reloads the preferences after a save. The response to the save may not include the new layout,
 * and the user's next change would then restore the old one.
 */
export async function reloadDashboardPreferences(dashboard: Dashboard): Promise<void> {
  const { saveCount } = dashboard.getState()
  const { preferences } = await request('/api/dashboard/workspace', {
    query: { 'sections[]': 'preferences' },
    cache: 'no-store',
    timeoutMs: READ_TIMEOUT_MS,
  }).catch((): Fields => ({}))
  // If there was another save during the request, the response is outdated.
  const isUpToDate = dashboard.getState().saveCount === saveCount
  if (preferences && isUpToDate)
    dashboard.setState(({ sections }) => ({ sections: sections && { ...sections, preferences } }))
}
