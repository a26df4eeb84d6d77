import { useFlashMessage, useForm, useLoad } from '../../../kit/data/index.ts'
import { createHttpClient, getDefaultErrorMessageOptions } from '../../../lib/http.ts'
import { flag, list, optional, withDefault, object, text, textId } from '../../../lib/read.ts'

export type News = ReturnType<typeof useNewsPreferences>

const readPreferences = object({
  categories: list(object({ key: textId, label: text, description: text })),
  selected: list(text),
  /** Whether the user has chosen the news topics. If false, they are recommendations. */
  explicit: flag,
  source: text,
  /** Defaults to true if the service doesn't send a value. */
  morning_briefing_enabled: withDefault(flag, true),
})

const readSaved = object({ selected: optional(list(text)), explicit: flag, source: optional(text) })

/** Maximum number of topics that the user can select. */
const MAX_TOPICS = 8

const NO_TOPICS: readonly string[] = []

/**
 * Loads the user's news topics while they are displayed. Also returns the form for changing them.
 */
export function useNewsPreferences(isShown: boolean) {
  const load = useLoad(['news preferences'], loadNewsPreferences, { enabled: isShown })
  const [successMessage, showSuccess] = useFlashMessage(3000)
  const form = useForm({ selected: load.data?.selected ?? NO_TOPICS }, async ({ selected }) => {
    const saved = await saveNewsPreferences(selected)
    load.setData((current) => ({
      ...current,
      selected: saved.selected ?? [...selected],
      explicit: saved.explicit,
      source: saved.source ?? current.source,
    }))
    showSuccess('✓ News preferences saved')
    return { selected: saved.selected ?? selected }
  })
  const { selected } = form.values
  const selectedTopics = load.data?.categories.filter(({ key }) => selected.includes(key))
  return {
    load,
    form,
    successMessage,
    /** Names of the selected topics, for the assistant. */
    assistantFilters: selectedTopics && {
      selected_topics: selectedTopics.map(({ label }) => label).join(', '),
    },
    isFull: selected.length >= MAX_TOPICS,
    toggle: (key: string) =>
      form.change({
        selected: selected.includes(key)
          ? selected.filter((other) => other !== key)
          : [...selected, key].slice(0, MAX_TOPICS),
      }),
  }
}

const request = createHttpClient({
  base: '/api/profile/news-preferences',
  errorMessageSources: ['error', 'message'],
  sendsXhrHeader: true,
  fallbackMessage: '',
})

const loadNewsPreferences = (signal: AbortSignal) =>
  request('', {
    signal,
    read: readPreferences,
    ...getDefaultErrorMessageOptions('Could not load news preferences'),
    logPrefix: '[Profile] News preferences load error:',
  })

const saveNewsPreferences = (topicKeys: readonly string[]) =>
  request('', {
    read: readSaved,
    method: 'POST',
    json: { categories: topicKeys },
    ...getDefaultErrorMessageOptions('Could not save news preferences'),
    logPrefix: '[Profile] News preferences save error:',
  })
