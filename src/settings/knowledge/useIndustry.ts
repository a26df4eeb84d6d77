import { useEffect, useEffectEvent, useState } from 'react'
import { useUnsaved } from '../../kit/data/index.ts'
import { createLatest } from '../../lib/latest.ts'
import { messageOf } from '../../lib/messageOf.ts'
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
  typed: Readonly<Record<Topics, string>>
  type: (list: Topics, text: string) => void
  /** There is typed text that hasn't been added to a list. */
  isTyping: boolean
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

interface Order {
  trade: string
  specialty: string | null
  /**
   * The settings before the industry was changed. Their topics are removed when the new suggestions
   * arrive.
   */
  before: AccountSettings | null
}

const NOTHING_TYPED = { services: '', tools_software: '' }

/** Suggestions for the account's industry, and what the owner selects from them. */
export function useIndustry(
  { industry, industry_specialty }: AccountSettings,
  edits: Edits,
): Industry {
  const [specialties, setSpecialties] = useState<readonly Specialty[]>([])
  const [suggestions, setSuggestions] = useState(NO_SUGGESTIONS)
  const [failed, setFailed] = useState<{ order: Order; reason: string } | null>(null)
  const [typed, setTyped] = useState(NOTHING_TYPED)
  const [latest] = useState(createLatest)
  const isTyping = Object.values(typed).some((text) => text.trim() !== '')
  const unsaved = useUnsaved(isTyping)

  /** If the request fails, the last suggestions stay, and what was selected from them. */
  function suggest(order: Order) {
    const isCurrent = latest.start()
    const { trade, specialty } = order
    loadSuggestions(trade, specialty).then(
      (found) => {
        if (!isCurrent()) return
        setSuggestions(found)
        if (order.before) edits.change(withoutOld(edits.now(), order.before, found.regulatory))
        // Only do this once, even if the user retries because the specialties couldn't be loaded.
        order.before = null
      },
      (failure) => {
        if (isCurrent()) setFailed({ order, reason: messageOf(failure) })
      },
    )
  }

  function findSpecialties(order: Order) {
    // The user may have selected another industry in the meantime.
    const isCurrent = () => edits.now().industry === order.trade
    loadSpecialties(order.trade).then(
      (found) => {
        if (isCurrent()) setSpecialties(found)
      },
      (failure) => {
        if (isCurrent()) setFailed({ order, reason: messageOf(failure) })
      },
    )
  }

  function find(order: Order) {
    findSpecialties(order)
    suggest(order)
  }

  const begin = useEffectEvent(() => {
    find({ trade: industry, specialty: industry_specialty, before: null })
  })
  useEffect(() => {
    begin()
    return latest.invalidate
  }, [latest])

  const toggle: Industry['toggle'] = (list, topic) => {
    const chosen = edits.now()[list]
    const others = chosen.filter((other) => other !== topic)
    edits.change({ [list]: others.length < chosen.length ? others : [...chosen, topic] })
  }

  return {
    specialties,
    suggestions,
    problem: failed?.reason ?? null,
    isOutdated: Boolean(failed?.order.before),
    retry() {
      setFailed(null)
      if (failed) find(failed.order)
    },
    typed,
    type: (list, words) => setTyped((known) => ({ ...known, [list]: words })),
    isTyping,
    discard: unsaved.discard,
    add(list) {
      const topic = typed[list].trim()
      if (!topic) return
      if (!edits.now()[list].includes(topic)) toggle(list, topic)
      setTyped((known) => ({ ...known, [list]: '' }))
    },
    toggle,
    changeIndustry(trade) {
      const before = edits.now()
      edits.change({ industry: trade, industry_specialty: null })
      setSpecialties([])
      setFailed(null)
      find({ trade, specialty: null, before })
    },
    changeSpecialty(specialty) {
      const before = edits.now()
      edits.change({ industry_specialty: specialty || null })
      setFailed(null)
      suggest({ trade: before.industry, specialty: specialty || null, before })
    },
    stop: latest.invalidate,
  }
}

/** Keeps what the user has selected or written since changing the industry. */
function withoutOld(now: AccountSettings, before: AccountSettings, regulatory: string) {
  const since = (list: Topics) => now[list].filter((topic) => !before[list].includes(topic))
  return {
    services: since('services'),
    tools_software: since('tools_software'),
    ...(now.regulatory_notes === before.regulatory_notes && { regulatory_notes: regulatory }),
  }
}
