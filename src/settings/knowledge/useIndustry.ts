import { useEffect, useEffectEvent, useState } from 'react'
import { usePanelAdapter, useTypedText } from '../../kit/context/index.ts'
import { createLatest } from '../../lib/latest.ts'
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
  /** What is being written to be added to each list. */
  typed: Readonly<Record<Topics, string>>
  type: (list: Topics, text: string) => void
  /** Something is written there that belongs to no list yet. */
  isTyping: boolean
  /** Gives it up, at once. */
  discard: () => void
  /** Adds what was written. */
  add: (list: Topics) => void
  toggle: (list: Topics, topic: string) => void
  /** Another trade or specialty brings its own topics, tools and rules. */
  changeIndustry: (industry: string) => void
  changeSpecialty: (specialty: string | null) => void
  /** What is still on its way changes nothing any more. */
  stop: () => void
}

const NOTHING_TYPED = { services: '', tools_software: '' }

/** What the service suggests for the account's trade, and what the owner picks of it. */
export function useIndustry(
  { industry, industry_specialty }: AccountSettings,
  edits: Edits,
): Industry {
  const [specialties, setSpecialties] = useState<readonly Specialty[]>([])
  const [suggestions, setSuggestions] = useState(NO_SUGGESTIONS)
  const [typed, setTyped] = useState(NOTHING_TYPED)
  const [latest] = useState(createLatest)
  const isTyping = Object.values(typed).some((text) => text.trim() !== '')
  const text = useTypedText({ isHeld: () => isTyping })
  usePanelAdapter({ dirty: isTyping })

  /** Without an answer the last suggestions stay, and with them what was picked. */
  function suggest(trade: string, specialty: string | null, isNew: boolean) {
    const isCurrent = latest.take()
    const show = (found: Suggestions) => {
      if (!isCurrent()) return
      setSuggestions(found)
      if (isNew)
        edits.change({ services: [], tools_software: [], regulatory_notes: found.regulatory })
    }
    loadSuggestions(trade, specialty).then(show, () => {})
  }

  function findSpecialties(trade: string) {
    const show = (found: readonly Specialty[]) => {
      // Another trade may have been chosen meanwhile.
      if (edits.now().industry === trade) setSpecialties(found)
    }
    loadSpecialties(trade).then(show, () => show([]))
  }

  const begin = useEffectEvent(() => {
    findSpecialties(industry)
    suggest(industry, industry_specialty, false)
  })
  useEffect(() => {
    begin()
    return latest.drop
  }, [latest])

  const toggle: Industry['toggle'] = (list, topic) => {
    const chosen = edits.now()[list]
    const others = chosen.filter((other) => other !== topic)
    edits.change({ [list]: others.length < chosen.length ? others : [...chosen, topic] })
  }

  return {
    specialties,
    suggestions,
    typed,
    type: (list, words) => setTyped((known) => ({ ...known, [list]: words })),
    isTyping,
    discard: text.giveUp,
    add(list) {
      const topic = typed[list].trim()
      if (!topic) return
      if (!edits.now()[list].includes(topic)) toggle(list, topic)
      setTyped((known) => ({ ...known, [list]: '' }))
    },
    toggle,
    changeIndustry(trade) {
      edits.change({ industry: trade, industry_specialty: null })
      setSpecialties([])
      findSpecialties(trade)
      suggest(trade, null, true)
    },
    changeSpecialty(specialty) {
      edits.change({ industry_specialty: specialty || null })
      suggest(edits.now().industry, specialty || null, true)
    },
    stop: latest.drop,
  }
}
