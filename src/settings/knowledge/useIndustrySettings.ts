import { useEffect, useEffectEvent, useState } from 'react'
import { createLatestRequestTracker } from '../../lib/requestSequence.ts'
import { getErrorMessage } from '../../lib/getErrorMessage.ts'
import type { AccountSettings } from '../account/accountSettings.ts'
import type { SettingsFormActions } from '../account/useSettingsFormActions.ts'
import {
  loadSpecialties,
  loadIndustrySuggestions,
  NO_SUGGESTIONS,
  type Specialty,
  type Suggestions,
} from './industries.ts'
import type { TopicListName } from './useTopicSelection.ts'

export interface IndustrySettings {
  specialties: readonly Specialty[]
  suggestions: Suggestions
  /** Error message if specialties or suggestions couldn't be loaded. */
  problem: string | null
  /** True if the selected topics still belong to the previous industry or specialty. */
  isOutdated: boolean
  retry: () => void
  /**
   * Changes the industry or specialty and loads the topics, tools and regulations that belong to
   * it.
   */
  changeIndustry: (industry: string) => void
  changeSpecialty: (specialty: string | null) => void
  /** Ignores the responses to pending requests. */
  ignorePendingResponses: () => void
}

interface SuggestionRequest {
  industryKey: string
  specialty: string | null
}

interface FailedRequest {
  request: SuggestionRequest
  reason: string
}

/**
 * Loads specialties and suggested topics for the account's industry. Also returns the actions for
 * changing them.
 */
export function useIndustrySettings(
  { industry, industry_specialty }: AccountSettings,
  formActions: SettingsFormActions,
): IndustrySettings {
  const [specialties, setSpecialties] = useState<readonly Specialty[]>([])
  const [suggestions, setSuggestions] = useState(NO_SUGGESTIONS)
  const [suggestionRequests] = useState(createLatestRequestTracker)
  const [failedRequest, setFailedRequest] = useState<FailedRequest | null>(null)
  /**
   * If loading fails after a change of industry or specialty: the settings before the change. Their
   * topics stay selected until a retry has succeeded.
   */
  const [previousSettingsForRetry, setPreviousSettingsForRetry] = useState<AccountSettings | null>(
    null,
  )

  const loadInitialSuggestions = useEffectEvent(() => {
    const request = { industryKey: industry, specialty: industry_specialty }
    loadSpecialtiesOfIndustry(request)
    loadAndApplySuggestions(request, null)
  })
  useEffect(() => {
    loadInitialSuggestions()
    return suggestionRequests.invalidate
  }, [suggestionRequests])

  function changeIndustry(industryKey: string) {
    const previousSettings = formActions.getValues()
    const request = { industryKey, specialty: null }
    formActions.change({ industry: industryKey, industry_specialty: null })
    setSpecialties([])
    setFailedRequest(null)
    loadSpecialtiesOfIndustry(request)
    loadAndApplySuggestions(request, previousSettings)
  }

  function changeSpecialty(selectedSpecialty: string | null) {
    const previousSettings = formActions.getValues()
    const specialty = selectedSpecialty || null
    formActions.change({ industry_specialty: specialty })
    setFailedRequest(null)
    loadAndApplySuggestions({ industryKey: previousSettings.industry, specialty }, previousSettings)
  }

  function loadSpecialtiesOfIndustry(request: SuggestionRequest) {
    // Ignore the response if the user has selected another industry in the meantime.
    const isIndustryStillSelected = () => formActions.getValues().industry === request.industryKey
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

  /**
   * Loads the suggestions, and then removes the topics of the previous industry or specialty. If
   * loading fails, these topics and the previous suggestions are kept. `previousSettings` is null if
   * nothing was changed.
   */
  function loadAndApplySuggestions(
    request: SuggestionRequest,
    previousSettings: AccountSettings | null,
  ) {
    const isLatestRequest = suggestionRequests.start()
    // Keep them in case loading fails.
    setPreviousSettingsForRetry(previousSettings)
    loadIndustrySuggestions(request.industryKey, request.specialty).then(
      (loadedSuggestions) => {
        if (!isLatestRequest()) return
        setSuggestions(loadedSuggestions)
        if (!previousSettings) return
        formActions.change(
          getTopicsAndNotesAfterIndustryChange(
            formActions.getValues(),
            previousSettings,
            loadedSuggestions.regulatory,
          ),
        )
        setPreviousSettingsForRetry(null)
      },
      (failure) => {
        if (isLatestRequest()) setFailedRequest({ request, reason: getErrorMessage(failure) })
      },
    )
  }

  function retry() {
    setFailedRequest(null)
    if (!failedRequest) return
    loadSpecialtiesOfIndustry(failedRequest.request)
    loadAndApplySuggestions(failedRequest.request, previousSettingsForRetry)
  }

  return {
    specialties,
    suggestions,
    problem: failedRequest?.reason ?? null,
    isOutdated: failedRequest !== null && previousSettingsForRetry !== null,
    retry,
    changeIndustry,
    changeSpecialty,
    ignorePendingResponses: suggestionRequests.invalidate,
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
