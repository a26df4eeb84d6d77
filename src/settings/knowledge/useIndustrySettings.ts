import { useEffect, useEffectEvent, useState } from 'react'
import { useStableCallback } from '../../kit/data/index.ts'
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

interface IndustryChoice {
  industry: string
  specialty: string | null
}

/**
 * Loads specialties and suggested topics for the account's industry. Also returns the actions for
 * changing them.
 *
 * For example, if the user changes the industry from "legal" to "retail", the topics for "legal"
 * stay selected until the suggestions for "retail" have loaded. Then they are removed, but topics
 * that the user has added in the meantime stay.
 */
export function useIndustrySettings(
  { industry, industry_specialty }: AccountSettings,
  formActions: SettingsFormActions,
): IndustrySettings {
  const [specialties, setSpecialties] = useState<readonly Specialty[]>([])
  const [suggestions, setSuggestions] = useState(NO_SUGGESTIONS)
  const [suggestionRequests] = useState(createLatestRequestTracker)
  const [failure, setFailure] = useState<{ choice: IndustryChoice; reason: string } | null>(null)
  /**
   * The settings before the last change of industry or specialty, as long as their topics are still
   * selected. Otherwise null.
   */
  const [settingsBeforeChange, setSettingsBeforeChange] = useState<AccountSettings | null>(null)

  const loadForCurrentIndustry = useEffectEvent(() =>
    loadSpecialtiesAndSuggestions({ industry, specialty: industry_specialty }),
  )
  useEffect(() => {
    loadForCurrentIndustry()
    return suggestionRequests.invalidate
  }, [suggestionRequests])

  function changeIndustry(newIndustry: string) {
    setSettingsBeforeChange(formActions.getValues())
    formActions.change({ industry: newIndustry, industry_specialty: null })
    setSpecialties([])
    setFailure(null)
    loadSpecialtiesAndSuggestions({ industry: newIndustry, specialty: null })
  }

  function changeSpecialty(newSpecialty: string | null) {
    const settings = formActions.getValues()
    const specialty = newSpecialty || null
    setSettingsBeforeChange(settings)
    formActions.change({ industry_specialty: specialty })
    setFailure(null)
    loadSuggestions({ industry: settings.industry, specialty })
  }

  function retry() {
    setFailure(null)
    if (failure) loadSpecialtiesAndSuggestions(failure.choice)
  }

  function loadSpecialtiesAndSuggestions(choice: IndustryChoice) {
    // Ignore the specialties if the user has selected another industry in the meantime. Another
    // specialty doesn't matter, although it makes the requested suggestions outdated.
    const isStillSelected = () => formActions.getValues().industry === choice.industry
    loadSpecialties(choice.industry).then(
      (loadedSpecialties) => {
        if (isStillSelected()) setSpecialties(loadedSpecialties)
      },
      (error) => {
        if (isStillSelected()) setFailure({ choice, reason: getErrorMessage(error) })
      },
    )
    loadSuggestions(choice)
  }

  /** If loading fails, the previous suggestions and topics are kept. */
  function loadSuggestions(choice: IndustryChoice) {
    const isLatestRequest = suggestionRequests.start()
    loadIndustrySuggestions(choice.industry, choice.specialty).then(
      (loadedSuggestions) => {
        if (isLatestRequest()) applySuggestions(loadedSuggestions)
      },
      (error) => {
        if (isLatestRequest()) setFailure({ choice, reason: getErrorMessage(error) })
      },
    )
  }

  /**
   * Shows the suggestions. After a change of industry or specialty, also removes the topics that
   * were selected before it.
   */
  const applySuggestions = useStableCallback((loadedSuggestions: Suggestions) => {
    setSuggestions(loadedSuggestions)
    if (!settingsBeforeChange) return
    formActions.change(
      getTopicsAndNotesAfterIndustryChange(
        formActions.getValues(),
        settingsBeforeChange,
        loadedSuggestions.regulatory,
      ),
    )
    setSettingsBeforeChange(null)
  })

  return {
    specialties,
    suggestions,
    problem: failure?.reason ?? null,
    isOutdated: failure !== null && settingsBeforeChange !== null,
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
  settingsBefore: AccountSettings,
  newRegulatoryNotes: string,
) {
  const getAddedTopics = (listName: TopicListName) =>
    current[listName].filter((topic) => !settingsBefore[listName].includes(topic))
  return {
    services: getAddedTopics('services'),
    tools_software: getAddedTopics('tools_software'),
    ...(current.regulatory_notes === settingsBefore.regulatory_notes && {
      regulatory_notes: newRegulatoryNotes,
    }),
  }
}
