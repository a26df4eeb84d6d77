import { useState } from 'react'
import { useUnsavedWorkTracker } from '../../kit/data/index.ts'
import type { SettingsFormActions } from '../account/useSettingsFormActions.ts'

export type TopicListName = 'services' | 'tools_software'

export type TopicSelection = ReturnType<typeof useTopicSelection>

const EMPTY_INPUT = { services: '', tools_software: '' }

/**
 * Returns the actions for selecting the account's topics and tools, and the input of the fields for
 * adding custom ones.
 */
export function useTopicSelection(formActions: SettingsFormActions) {
  /** Text in the field for adding a custom topic, for each list. */
  const [input, setInput] = useState(EMPTY_INPUT)
  const hasInput = Object.values(input).some((text) => text.trim() !== '')
  const unsaved = useUnsavedWorkTracker(hasInput)

  const changeInput = (listName: TopicListName, text: string) =>
    setInput((current) => ({ ...current, [listName]: text }))

  function toggleTopic(listName: TopicListName, topic: string) {
    const selectedTopics = formActions.getValues()[listName]
    formActions.change({
      [listName]: selectedTopics.includes(topic)
        ? selectedTopics.filter((other) => other !== topic)
        : [...selectedTopics, topic],
    })
  }

  function addTypedTopic(listName: TopicListName) {
    const topic = input[listName].trim()
    if (!topic) return
    if (!formActions.getValues()[listName].includes(topic)) toggleTopic(listName, topic)
    changeInput(listName, '')
  }

  return {
    input,
    changeInput,
    /** Whether the user has typed a topic but not added it to a list. */
    hasInput,
    /** Discards the typed text without asking. */
    discardInput: unsaved.discard,
    addTypedTopic,
    toggleTopic,
  }
}
