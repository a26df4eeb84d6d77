import { createStore } from 'zustand/vanilla'
import { readAnyValue, flag, list, object, text, type Read } from '../../../lib/read.ts'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import { normalizeForSearch, matchesNormalizedSearch } from '../../../lib/text.ts'
import { path } from '../../../lib/urls.ts'
import { requestCompanies } from '../companyRequests.ts'

const readTopic = object({
  title: text,
  when: text,
  answer: text,
  /** Whether the assistant has to use the exact wording of the answer. */
  verbatim: flag,
  /** Whether the answer is approved. Only approved answers are given to customers. */
  approved: flag,
})

export type SupportTopic = Read<typeof readTopic>

const readDocument = object({
  enabled: flag,
  handoff: text,
  // If the list of topics can't be read, reject the response instead of treating the list as empty.
  // All topics are saved together, so the next save would delete them.
  topics: (value: unknown) => (Array.isArray(value) ? list(readTopic)(value) : undefined),
})

export type SupportDocument = Read<typeof readDocument>

const readSupportRecord = object({ revision: readAnyValue, document: readDocument })

export type SupportRecord = Read<typeof readSupportRecord>

/** Maximum length of an answer whose exact wording the assistant has to use, in characters. */
const MAX_VERBATIM_LENGTH = 6000

const ERROR_MESSAGE_OPTIONS = {
  errorMessageSources: ['message'],
  fallbackMessage: 'Could not load or save support knowledge.',
} as const

const getPhoneSupportApiPath = (companyId: number) =>
  path`/api/companies/${companyId}/phone-support`

export const loadSupportKnowledge = (companyId: number, signal?: AbortSignal) =>
  requestCompanies(getPhoneSupportApiPath(companyId), {
    ...ERROR_MESSAGE_OPTIONS,
    read: readSupportRecord,
    signal,
  })

export const saveSupportKnowledge = (
  companyId: number,
  revision: SupportRecord['revision'],
  document: SupportDocument,
) =>
  requestCompanies(getPhoneSupportApiPath(companyId), {
    ...ERROR_MESSAGE_OPTIONS,
    method: 'POST',
    json: {
      editor_version: 2,
      expected_revision: revision,
      document: { schema_version: 2, ...document },
    },
    read: readSupportRecord,
  })

/**
 * A support topic with a key for the app, because topics have no id. The key stays the same while
 * topics are edited, added and removed.
 */
type KeyedTopic = SupportTopic & { key: number }

export interface Draft {
  /** The support topics as they were saved last. */
  saved: SupportRecord
  enabled: boolean
  handoff: string
  topics: readonly KeyedTopic[]
}

export type KnowledgeDraftStore = ReturnType<typeof createKnowledgeDraftStore>

let lastKey = 0

/**
 * Returns the editable version of the saved support topics. Reuses the keys of the previous topics,
 * so that an expanded topic stays expanded.
 */
const toKnowledgeDraft = (
  saved: SupportRecord,
  previousTopics: readonly KeyedTopic[] = [],
): Draft => ({
  saved,
  enabled: saved.document.enabled,
  handoff: saved.document.handoff,
  topics: saved.document.topics.map((topic, index) => ({
    ...topic,
    key: previousTopics[index]?.key ?? ++lastKey,
  })),
})

/** Holds the library of support topics while the user edits it. All topics are saved together. */
export function createKnowledgeDraftStore(record: SupportRecord) {
  const store = createStore(() => toKnowledgeDraft(record))
  const { getState, setState } = store
  return {
    ...store,
    change: (part: Partial<Pick<Draft, 'enabled' | 'handoff'>>) => setState(part),

    /**
     * Changes a support topic, and resets its approval, because an edited topic must be approved
     * again.
     */
    changeTopic: (key: number, part: Partial<SupportTopic>) =>
      setState(({ topics }) => ({
        topics: topics.map((topic) =>
          topic.key === key ? { ...topic, approved: false, ...part } : topic,
        ),
      })),

    addTopic(): number {
      const topic = { title: '', when: '', answer: '', verbatim: false, approved: false }
      const key = ++lastKey
      setState(({ topics }) => ({ topics: [...topics, { ...topic, key }] }))
      return key
    },

    removeTopic: (removedKey: number) =>
      setState(({ topics }) => ({ topics: topics.filter(({ key }) => key !== removedKey) })),

    /**
     * Discards unsaved changes to the support topics, and replaces everything with the saved
     * version.
     */
    reset: (saved: SupportRecord) => setState(toKnowledgeDraft(saved)),

    /** Call this after a save. Keeps changes that were made while `sent` was being saved. */
    markSaved(sent: Draft, saved: SupportRecord) {
      const current = getState()
      if (
        current.topics === sent.topics &&
        current.handoff === sent.handoff &&
        current.enabled === sent.enabled
      )
        setState(toKnowledgeDraft(saved, current.topics))
      else setState({ saved })
    },
  }
}

export const buildSupportDocumentFromDraft = ({
  enabled,
  handoff,
  topics,
}: Draft): SupportDocument => ({
  enabled,
  handoff,
  topics: topics.map(({ key: _, ...topic }) => topic),
})

export const hasUnsavedSupportKnowledge = (draft: Draft): boolean =>
  !isDraftEqualToDocument(draft, draft.saved.document)

export const isDraftEqualToDocument = (draft: Draft, document: SupportDocument): boolean =>
  draft.enabled === document.enabled &&
  draft.handoff === document.handoff &&
  draft.topics.length === document.topics.length &&
  draft.topics.every((topic, index) => isTopicUnchanged(topic, document.topics[index]))

const isTopicUnchanged = (topic: KeyedTopic, saved: SupportTopic | undefined) =>
  saved !== undefined &&
  topic.answer === saved.answer &&
  sameJsonContent(
    [topic.title, topic.when, topic.verbatim, topic.approved],
    [saved.title, saved.when, saved.verbatim, saved.approved],
  )

export const isAnswerTooLong = ({ verbatim, answer }: SupportTopic) =>
  verbatim && answer.length > MAX_VERBATIM_LENGTH

export const isComplete = ({ title, answer }: SupportTopic) =>
  title.trim() !== '' && answer.trim() !== ''

export const areTopicsValid = ({ topics }: Draft) =>
  topics.every((topic) => isComplete(topic) && !isAnswerTooLong(topic))

/**
 * Normalized search text of each topic. It is cached, because a library can contain megabytes of
 * text.
 */
const searchTexts = new WeakMap<SupportTopic, string>()

export function matchesTopicSearch(topic: SupportTopic, query: string): boolean {
  if (!query) return true
  const { title, when, answer } = topic
  const searchText = searchTexts.get(topic) ?? normalizeForSearch([title, when, answer].join(' '))
  searchTexts.set(topic, searchText)
  return matchesNormalizedSearch(searchText, query)
}
