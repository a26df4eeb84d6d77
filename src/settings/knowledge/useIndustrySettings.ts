import { useEffect, useEffectEvent, useState } from 'react'
import { useUnsavedWorkTracker } from '../../kit/data/index.ts'
import { createLatestRequestTracker } from '../../lib/requestSequence.ts'
import { getErrorMessage } from '../../lib/getErrorMessage.ts'
import type { AccountSettings } from '../account/accountSettings.ts'
import type { Edits } from '../account/useSettingsFormActions.ts'
import {
  loadSpecialties,
  loadIndustrySuggestions,
  NO_SUGGESTIONS,
  type Specialty,
  type Suggestions,
} from './industries.ts'

type TopicListName = 'services' | 'tools_software'

export interface Industry {
  specialties: readonly Specialty[]
  suggestions: Suggestions
  /** Error message if specialties or suggestions couldn't be loaded. */
  problem: string | null
  /** True if the selected topics still belong to the previous industry or specialty. */
  isOutdated: boolean
  retry: () => void
  /** Text in the field for adding a custom topic, for each list. */
  input: Readonly<Record<TopicListName, string>>
  changeInput: (listName: TopicListName, text: string) => void
  /** True if the user has typed a topic but not added it to a list. */
  hasInput: boolean
  /** Discards the typed text without asking. */
  discard: () => void
  /** Adds the typed text to the list. */
  add: (listName: TopicListName) => void
  toggle: (listName: TopicListName, topic: string) => void
  /**
   * Changes the industry or specialty and loads the topics, tools and regulations that belong to
   * it.
   */
  changeIndustry: (industry: string) => void
  changeSpecialty: (specialty: string | null) => void
  /** Ignores the responses to pending requests. */
  stop: () => void
}

interface SuggestionRequest {
  industryKey: string
  specialty: string | null
  /**
   * The settings before the industry or specialty was changed. Their topics are removed once the
   * new suggestions have loaded.
   */
  previousSettings: AccountSettings | null
}

interface FailedRequest {
  request: SuggestionRequest
  reason: string
}

const EMPTY_INPUT = { services: '', tools_software: '' }

/**
 * Loads specialties and suggested topics for the account's industry. Also returns the actions for
 * changing them.
 */
export function useIndustrySettings(
  { industry, industry_specialty }: AccountSettings,
  edits: Edits,
): Industry {
  const [specialties, setSpecialties] = useState<readonly Specialty[]>([])
  const [suggestions, setSuggestions] = useState(NO_SUGGESTIONS)
  const [failedRequest, setFailedRequest] = useState<FailedRequest | null>(null)
  const [input, setInput] = useState(EMPTY_INPUT)
  const [suggestionRequests] = useState(createLatestRequestTracker)
  const hasInput = Object.values(input).some((text) => text.trim() !== '')
  const unsaved = useUnsavedWorkTracker(hasInput)

  /**
   * Loads the suggestions. If this fails, the previous ones and the topics selected from them are
   * kept.
   */
  function loadAndApplyIndustrySuggestions(request: SuggestionRequest) {
    const isCurrent = suggestionRequests.start()
    const { industryKey, specialty } = request
    loadIndustrySuggestions(industryKey, specialty).then(
      (loadedSuggestions) => {
        if (!isCurrent()) return
        setSuggestions(loadedSuggestions)
        if (request.previousSettings)
          edits.change(
            getTopicsAndNotesAfterIndustryChange(
              edits.getValues(),
              request.previousSettings,
              loadedSuggestions.regulatory,
            ),
          )
        // Clear this, so that a retry doesn't remove the previous topics again. If only the
        // specialties couldn't be loaded, a retry still loads the suggestions, too.
        request.previousSettings = null
      },
      (failure) => {
        if (isCurrent()) setFailedRequest({ request, reason: getErrorMessage(failure) })
      },
    )
  }

  function loadSpecialtiesOfIndustry(request: SuggestionRequest) {
    // Ignore the response if the user has selected another industry in the meantime.
    const isIndustryStillSelected = () => edits.getValues().industry === request.industryKey
    loadSpecialties(request.industryKey).then(
      (loadedSpecialties) => {
        if (isIndustryStillSelected()) setSpecialties(loadedSpecialties)
      },
      (failure) => {
        if (isIndustryStillSelected())
          setFailedRequest({ request, reason: getErrorMessage(failure) })
      },
    )
  }

  function loadSpecialtiesAndSuggestions(request: SuggestionRequest) {
    loadSpecialtiesOfIndustry(request)
    loadAndApplyIndustrySuggestions(request)
  }

  const loadInitialSuggestions = useEffectEvent(() => {
    loadSpecialtiesAndSuggestions({
      industryKey: industry,
      specialty: industry_specialty,
      previousSettings: null,
    })
  })
  useEffect(() => {
    loadInitialSuggestions()
    return suggestionRequests.invalidate
  }, [suggestionRequests])

  const toggle: Industry['toggle'] = (listName, topic) => {
    const selectedTopics = edits.getValues()[listName]
    edits.change({
      [listName]: selectedTopics.includes(topic)
        ? selectedTopics.filter((other) => other !== topic)
        : [...selectedTopics, topic],
    })
  }

  return {
    specialties,
    suggestions,
    problem: failedRequest?.reason ?? null,
    isOutdated: Boolean(failedRequest?.request.previousSettings),
    retry() {
      setFailedRequest(null)
      if (failedRequest) loadSpecialtiesAndSuggestions(failedRequest.request)
    },
    input,
    changeInput: (listName, text) => setInput((current) => ({ ...current, [listName]: text })),
    hasInput,
    discard: unsaved.discard,
    add(listName) {
      const topic = input[listName].trim()
      if (!topic) return
      if (!edits.getValues()[listName].includes(topic)) toggle(listName, topic)
      setInput((current) => ({ ...current, [listName]: '' }))
    },
    toggle,
    changeIndustry(industryKey) {
      const previousSettings = edits.getValues()
      edits.change({ industry: industryKey, industry_specialty: null })
      setSpecialties([])
      setFailedRequest(null)
      loadSpecialtiesAndSuggestions({ industryKey, specialty: null, previousSettings })
    },
    changeSpecialty(specialty) {
      const previousSettings = edits.getValues()
      edits.change({ industry_specialty: specialty || null })
      setFailedRequest(null)
      loadAndApplyIndustrySuggestions({
        industryKey: previousSettings.industry,
        specialty: specialty || null,
        previousSettings,
      })
    },
    stop: suggestionRequests.invalidate,
  }
}

/**
 * Returns the topics and notes for the account after its industry or specialty was changed. Only
 * keeps topics that the user has added since the change. Replaces the notes, unless the user has
 * edited them since then.
 */
function getTopicsAndNotesAfterIndustryChange(
  current: AccountSettings,
  previousSettings: AccountSettings,
  newRegulatoryNotes: string,
) {
  const getAddedTopics = (listName: TopicListName) =>
    current[listName].filter((topic) => !previousSettings[listName].includes(topic))
  return {
    services: getAddedTopics('services'),
    tools_software: getAddedTopics('tools_software'),
    ...(current.regulatory_notes === previousSettings.regulatory_notes && {
      regulatory_notes: newRegulatoryNotes,
    }),
  }
}
