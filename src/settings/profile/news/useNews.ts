import { useFlash, useForm, useLoad } from '../../../kit/data/index.ts'
import { createClient, failureMessage } from '../../../lib/http.ts'
import { flag, list, maybe, withDefault, record, text, textId } from '../../../lib/read.ts'

export type News = ReturnType<typeof useNews>

const readPreferences = record({
  categories: list(record({ key: textId, label: text, description: text })),
  selected: list(text),
  /** The user has chosen the topics. Otherwise they are recommendations. */
  explicit: flag,
  source: text,
  /** On unless the service says otherwise. */
  morning_briefing_enabled: withDefault(flag, true),
})

const readSaved = record({ selected: maybe(list(text)), explicit: flag, source: maybe(text) })

/** Maximum number of topics in the briefing. */
const MAX_TOPICS = 8

const NONE: readonly string[] = []

/** News topics for the morning briefing. */
export function useNews(isShown: boolean) {
  const load = useLoad(['news preferences'], loadNewsPreferences, { when: isShown })
  const [thanks, thank] = useFlash(3000)
  const form = useForm({ selected: load.data?.selected ?? NONE }, async ({ selected }) => {
    const saved = await saveNewsPreferences(selected)
    load.change((known) => ({
      ...known,
      selected: saved.selected ?? [...selected],
      explicit: saved.explicit,
      source: saved.source ?? known.source,
    }))
    thank('✓ News preferences saved')
    return { selected: saved.selected ?? selected }
  })
  const { selected } = form.values
  const labels = load.data?.categories.filter(({ key }) => selected.includes(key))
  return {
    load,
    form,
    thanks,
    /** Tells the assistant which topics are selected. */
    filters: labels && { selected_topics: labels.map(({ label }) => label).join(', ') },
    isFull: selected.length >= MAX_TOPICS,
    toggle: (key: string) =>
      form.change({
        selected: selected.includes(key)
          ? selected.filter((other) => other !== key)
          : [...selected, key].slice(0, MAX_TOPICS),
      }),
  }
}

const request = createClient({
  base: '/api/profile/news-preferences',
  errors: ['error', 'message'],
  xhr: true,
  fallback: '',
})

const loadNewsPreferences = (signal: AbortSignal) =>
  request('', {
    signal,
    read: readPreferences,
    ...failureMessage('Could not load news preferences'),
    logAs: '[Profile] News preferences load error:',
  })

const saveNewsPreferences = (categories: readonly string[]) =>
  request('', {
    read: readSaved,
    method: 'POST',
    json: { categories },
    ...failureMessage('Could not save news preferences'),
    logAs: '[Profile] News preferences save error:',
  })
