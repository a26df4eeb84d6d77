import { createClient } from '../../lib/http.ts'
import { fieldsOf } from '../../lib/read.ts'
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
