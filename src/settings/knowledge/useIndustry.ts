import { useEffect, useEffectEvent, useState } from 'react'
import { useUnsaved } from '../../kit/data/index.ts'
import { createRequestSequence } from '../../lib/requestSequence.ts'
import { getErrorMessage } from '../../lib/getErrorMessage.ts'
import type { AccountSettings } from '../account/accountSettings.ts'
import type { Edits } from '../account/useEdits.ts'
import {
  loadSpecialties,
  loadSuggestions,
  NO_SUGGESTIONS,
  type Specialty,
  type Suggestions,
} from './industries.ts'

type Topics = 'services' | 'tools_software'

export interface Industry {
  specialties: readonly Specialty[]
  suggestions: Suggestions
  /** Why some of it couldn't be loaded. */
  problem: string | null
  /** The topics still belong to the previous industry. */
  isOutdated: boolean
  retry: () => void
  /** Text that the user is typing to add it to a list. */
  input: Readonly<Record<Topics, string>>
  changeInput: (list: Topics, text: string) => void
  /** There is typed text that hasn't been added to a list. */
  hasInput: boolean
  /** Discards the typed text without asking. */
  discard: () => void
  /** Adds the typed text to the list. */
  add: (list: Topics) => void
  toggle: (list: Topics, topic: string) => void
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
   * The settings before the industry was changed. Their topics are removed when the new suggestions
   * arrive.
   */
  previousSettings: AccountSettings | null
}

const NOTHING_TYPED = { services: '', tools_software: '' }

/** Suggestions for the account's industry, and what the owner selects from them. */
export function useIndustry(
  { industry, industry_specialty }: AccountSettings,
  edits: Edits,
): Industry {
  const [specialties, setSpecialties] = useState<readonly Specialty[]>([])
  const [suggestions, setSuggestions] = useState(NO_SUGGESTIONS)
  const [failedRequest, setFailedRequest] = useState<{
    request: SuggestionRequest
    reason: string
  } | null>(null)
  const [input, setInput] = useState(NOTHING_TYPED)
  const [latest] = useState(createRequestSequence)
  const hasInput = Object.values(input).some((text) => text.trim() !== '')
  const unsaved = useUnsaved(hasInput)

  /** If the request fails, the last suggestions stay, and what was selected from them. */
  function updateSuggestions(request: SuggestionRequest) {
    const isCurrent = latest.start()
    const { industryKey, specialty } = request
    loadSuggestions(industryKey, specialty).then(
      (loadedSuggestions) => {
        if (!isCurrent()) return
        setSuggestions(loadedSuggestions)
        if (request.previousSettings)
          edits.change(
            keepNewerChanges(
              edits.getValues(),
              request.previousSettings,
              loadedSuggestions.regulatory,
            ),
          )
        // Only do this once, even if the user retries because the specialties couldn't be loaded.
        request.previousSettings = null
      },
      (failure) => {
        if (isCurrent()) setFailedRequest({ request, reason: getErrorMessage(failure) })
      },
    )
  }

  function updateSpecialties(request: SuggestionRequest) {
    // The user may have selected another industry in the meantime.
    const isCurrent = () => edits.getValues().industry === request.industryKey
    loadSpecialties(request.industryKey).then(
      (loadedSpecialties) => {
        if (isCurrent()) setSpecialties(loadedSpecialties)
      },
      (failure) => {
        if (isCurrent()) setFailedRequest({ request, reason: getErrorMessage(failure) })
      },
    )
  }

  function updateAll(request: SuggestionRequest) {
    updateSpecialties(request)
    updateSuggestions(request)
  }

  const loadInitial = useEffectEvent(() => {
    updateAll({ industryKey: industry, specialty: industry_specialty, previousSettings: null })
  })
  useEffect(() => {
    loadInitial()
    return latest.invalidate
  }, [latest])

  const toggle: Industry['toggle'] = (list, topic) => {
    const chosen = edits.getValues()[list]
    const others = chosen.filter((other) => other !== topic)
    edits.change({ [list]: others.length < chosen.length ? others : [...chosen, topic] })
  }

  return {
    specialties,
    suggestions,
    problem: failedRequest?.reason ?? null,
    isOutdated: Boolean(failedRequest?.request.previousSettings),
    retry() {
      setFailedRequest(null)
      if (failedRequest) updateAll(failedRequest.request)
    },
    input,
    changeInput: (list, text) => setInput((current) => ({ ...current, [list]: text })),
    hasInput,
    discard: unsaved.discard,
    add(list) {
      const topic = input[list].trim()
      if (!topic) return
      if (!edits.getValues()[list].includes(topic)) toggle(list, topic)
      setInput((current) => ({ ...current, [list]: '' }))
    },
    toggle,
    changeIndustry(industryKey) {
      const previousSettings = edits.getValues()
      edits.change({ industry: industryKey, industry_specialty: null })
      setSpecialties([])
      setFailedRequest(null)
      updateAll({ industryKey, specialty: null, previousSettings })
    },
    changeSpecialty(specialty) {
      const previousSettings = edits.getValues()
      edits.change({ industry_specialty: specialty || null })
      setFailedRequest(null)
      updateSuggestions({
        industryKey: previousSettings.industry,
        specialty: specialty || null,
        previousSettings,
      })
    },
    stop: latest.invalidate,
  }
}

/** Keeps what the user has selected or written since changing the industry. */
function keepNewerChanges(
  current: AccountSettings,
  previousSettings: AccountSettings,
  regulatory: string,
) {
  const getAddedTopics = (list: Topics) =>
    current[list].filter((topic) => !previousSettings[list].includes(topic))
  return {
    services: getAddedTopics('services'),
    tools_software: getAddedTopics('tools_software'),
    ...(current.regulatory_notes === previousSettings.regulatory_notes && {
      regulatory_notes: regulatory,
    }),
  }
}
