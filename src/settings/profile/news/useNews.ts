/*
 * Loads the news topics, holds the user's unsaved selection in a form and sends it to the service
 * on save. The form starts from the loaded selection. After a save, the reply is merged into the
 * loaded record, so both agree without a second load.
 */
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

/**
 * A save's reply can lack `selected` and `source`. The hook then falls back to the topics it sent
 * and the source it already had.
 */
const readSaved = record({ selected: maybe(list(text)), explicit: flag, source: maybe(text) })

/** Maximum number of topics in the briefing. */
const MAX_TOPICS = 8

/**
 * Shared by all renders, so the form's starting value stays the same array until the topics have
 * loaded.
 */
const NO_TOPICS: readonly string[] = []

/** News topics for the morning briefing. */
export function useNews(isShown: boolean) {
  const load = useLoad(['news preferences'], loadNewsPreferences, { enabled: isShown })
  const [successMessage, showSuccess] = useFlash(3000)
  const form = useForm({ selected: load.data?.selected ?? NO_TOPICS }, async ({ selected }) => {
    const saved = await saveNewsPreferences(selected)
    // `categories` and the briefing's state aren't part of the reply, so they are carried over
    // from the current record.
    load.change((current) => ({
      ...current,
      selected: saved.selected ?? [...selected],
      explicit: saved.explicit,
      source: saved.source ?? current.source,
    }))
    showSuccess('✓ News preferences saved')
    return { selected: saved.selected ?? selected }
  })
  const { selected } = form.values
  // Undefined until the topics have loaded, which leaves `filters` undefined too. The order is
  // that of `categories`, not the order of selection.
  const selectedCategories = load.data?.categories.filter(({ key }) => selected.includes(key))
  return {
    load,
    form,
    successMessage,
    /** Tells the assistant which topics are selected. */
    filters: selectedCategories && {
      selected_topics: selectedCategories.map(({ label }) => label).join(', '),
    },
    isFull: selected.length >= MAX_TOPICS,
    // With 8 topics selected, a ninth is appended and then cut off again, so the selection keeps
    // its content. Removing a topic works at any count.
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
  errorSources: ['error', 'message'],
  xhr: true,
  fallback: '',
})

const loadNewsPreferences = (signal: AbortSignal) =>
  request('', {
    signal,
    read: readPreferences,
    ...failureMessage('Could not load news preferences'),
    logPrefix: '[Profile] News preferences load error:',
  })

const saveNewsPreferences = (categories: readonly string[]) =>
  request('', {
    read: readSaved,
    method: 'POST',
    json: { categories },
    ...failureMessage('Could not save news preferences'),
    logPrefix: '[Profile] News preferences save error:',
  })
