import { createClient } from '../../lib/http.ts'
import { fieldsOf, type Fields } from '../../lib/read.ts'
import { createOnce } from '../../lib/retryIds.ts'
import type { Dashboard } from './createDashboard.ts'
import { readSection, type Preferences } from './records.ts'

const request = createClient({
  xhr: true,
  errors: ['error'],
  fallback: (status) => `Could not save Dashboard (HTTP ${status}).`,
  accept: ({ error }) => !error,
})

/** Later choices wait for the save before theirs. */
const SAVE_TIMEOUT_MS = 30_000
/** What is read after it holds the user up. */
const READ_TIMEOUT_MS = 10_000

/** A saved layout isn't made twice when the first answer was lost. */
const once = createOnce(request)

let lastSave: Promise<unknown> = Promise.resolve()

/** Saves choices one after the other, so that the last one holds, and shows what came of them. */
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
    // They hold at once, and may be a part; reads that are under way don't know of them.
    dashboard.setState(({ sections, saves }) => {
      if (!sections) return {}
      const all = { ...fieldsOf(sections.preferences), ...fieldsOf(preferences) }
      return { saves: saves + 1, sections: { ...sections, preferences: all } }
    })
    return readSection({ preferences }, 'preferences')
  }
  const saved = lastSave.then(save)
  lastSave = saved.catch(() => {})
  return saved
}

/**
 * The answer to a save may leave out the layout that came of it. Whoever goes on arranging would lay the
 * old one over it, and all of the dashboard may take long.
 */
export async function loadLayout(dashboard: Dashboard): Promise<void> {
  const { saves } = dashboard.getState()
  const { preferences } = await request('/api/dashboard/workspace', {
    query: { 'sections[]': 'preferences' },
    cache: 'no-store',
    timeoutMs: READ_TIMEOUT_MS,
  }).catch((): Fields => ({}))
  if (preferences && dashboard.getState().saves === saves)
    dashboard.setState(({ sections }) => ({ sections: sections && { ...sections, preferences } }))
}
