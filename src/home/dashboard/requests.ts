import { createClient } from '../../lib/http.ts'
import { toFields, type Fields } from '../../lib/read.ts'
import { createIdempotentClient } from '../../lib/retryIds.ts'
import type { Dashboard } from './createDashboard.ts'
import { readSection, type Preferences } from './records.ts'

const request = createClient({
  xhr: true,
  errorSources: ['error'],
  fallback: (status) => `Could not save Dashboard (HTTP ${status}).`,
  isSuccess: ({ error }) => !error,
})

/** Later saves have to wait for this one. */
const SAVE_TIMEOUT_MS = 30_000
/** The user has to wait for this request after each save. */
const READ_TIMEOUT_MS = 10_000

/** Prevents a layout from being saved twice if the first response was lost. */
const once = createIdempotentClient(request)

let lastSave: Promise<unknown> = Promise.resolve()

/** Saves choices one after the other, so that the last one wins, and shows the result. */
export function savePreferences(
  dashboard: Dashboard,
  json: Record<string, unknown>,
  fallback?: string,
): Promise<Preferences | undefined> {
  const send = json['create_custom_preset'] ? once.add : request
  const save = async () => {
    const { preferences } = await send('/api/dashboard/preferences', {
      method: 'PUT',
      json,
      timeoutMs: SAVE_TIMEOUT_MS,
      ...(fallback && { fallback }),
    })
    if (!preferences) return undefined
    // Apply the response immediately. It can be incomplete, and the responses to pending requests
    // don't include it.
    dashboard.setState(({ sections, saveCount }) => {
      if (!sections) return {}
      const mergedPreferences = { ...toFields(sections.preferences), ...toFields(preferences) }
      return { saveCount: saveCount + 1, sections: { ...sections, preferences: mergedPreferences } }
    })
    return readSection({ preferences }, 'preferences')
  }
  const saved = lastSave.then(save)
  lastSave = saved.catch(() => {})
  return saved
}

/**
 * Reloads the layout, because the response to a save may not include it. Otherwise the user's next
 * change would be based on the old layout. Loading the whole dashboard could take too long.
 */
export async function loadLayout(dashboard: Dashboard): Promise<void> {
  const { saveCount } = dashboard.getState()
  const { preferences } = await request('/api/dashboard/workspace', {
    query: { 'sections[]': 'preferences' },
    cache: 'no-store',
    timeoutMs: READ_TIMEOUT_MS,
  }).catch((): Fields => ({}))
  if (preferences && dashboard.getState().saveCount === saveCount)
    dashboard.setState(({ sections }) => ({ sections: sections && { ...sections, preferences } }))
}
