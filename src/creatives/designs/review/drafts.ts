import { useEffect, useState } from 'react'
import { createStore } from 'zustand/vanilla'
import { warnBeforeUnload } from '../../../kit/context/index.ts'
import { useStore } from '../../../kit/data/index.ts'
import { optional, number, object, text, type Read } from '../../../lib/read.ts'
import { sessionStore } from '../../../lib/storage.ts'
import { readAnchor, type CreativeReview, type ReviewTarget } from './review.ts'

/** Feedback that the user has started to write about a version of a design. */
const readDraft = object({ text, anchor: optional(readAnchor), page: number })

export type ReviewDraft = Read<typeof readDraft>

export const MAX_LENGTH = 4000

export const getReviewDraftStorageKey = (
  { draft_scope: scope }: CreativeReview,
  target: ReviewTarget,
): string => `qv_creative_review_draft_${scope}:${JSON.stringify(target)}`

interface DraftState {
  draft: ReviewDraft
  /**
   * Comments that are being sent. The text field is already empty, so that the user can write the
   * next one.
   */
  beingSent: readonly ReviewDraft[]
  /**
   * Whether the feedback draft would be lost when the browser tab is closed, because the browser
   * couldn't store it.
   */
  isAtRisk: boolean
}

/**
 * Feedback drafts by their storage key. They are kept outside the components, so that the result of
 * sending a comment is still displayed if the user leaves and reopens the review in the meantime.
 */
const draftStore = createStore<Readonly<Record<string, DraftState>>>(() => ({}))

export function useReviewDraft(key: string): DraftState {
  // Until the draft changes, it is only in the browser's storage. Read it from there only once.
  const [initialState] = useState(() => getReviewDraftState(key))
  useEffect(() => warnBeforeUnload(() => draftStore.getState()[key]?.isAtRisk === true), [key])
  return useStore(draftStore, (draftStates) => draftStates[key]) ?? initialState
}

export const storeReviewDraft = (key: string, draft: ReviewDraft): void =>
  storeDraftState(key, draft, getReviewDraftState(key).beingSent)

/**
 * Empties the text field for feedback while a comment is being sent. If the page reloads in the
 * meantime, the text is restored.
 */
export const markDraftAsSending = (key: string, draft: ReviewDraft): void =>
  storeDraftState(key, { ...EMPTY_DRAFT, page: draft.page }, [
    ...getReviewDraftState(key).beingSent,
    draft,
  ])

export function removeSentDraft(key: string, sentDraft: ReviewDraft): void {
  const { draft, beingSent } = getReviewDraftState(key)
  storeDraftState(key, draft, withoutDraft(beingSent, sentDraft))
}

/**
 * Puts a comment that couldn't be sent back into the text field, above any text that the user has
 * typed since.
 */
export function restoreFailedDraft(key: string, failedDraft: ReviewDraft): void {
  const { draft, beingSent } = getReviewDraftState(key)
  storeDraftState(key, mergeDrafts(failedDraft, draft), withoutDraft(beingSent, failedDraft))
}

const mergeDrafts = (above: ReviewDraft, below: ReviewDraft): ReviewDraft =>
  below.text
    ? { ...below, text: `${above.text}\n\n${below.text}`, anchor: below.anchor ?? above.anchor }
    : above

const withoutDraft = (drafts: readonly ReviewDraft[], removed: ReviewDraft) =>
  drafts.filter((draft) => draft !== removed)

const EMPTY_DRAFT: ReviewDraft = { text: '', anchor: null, page: 0 }

function storeDraftState(key: string, draft: ReviewDraft, beingSent: readonly ReviewDraft[]) {
  // Store the comments that are being sent together with the text below them, so that a reload
  // restores them all.
  const isStored = writeStoredDraft(key, [...beingSent, draft].reduce(mergeDrafts))
  draftStore.setState({ [key]: { draft, beingSent, isAtRisk: !isStored } })
}

/** Stores a draft, or removes the stored one if the draft is empty. Returns whether that worked. */
function writeStoredDraft(key: string, draft: ReviewDraft): boolean {
  if (!draft.text) {
    sessionStore.remove(key)
    return true
  }
  return draft.text.length <= MAX_LENGTH && sessionStore.writeJson(key, draft)
}

const getReviewDraftState = (key: string): DraftState =>
  draftStore.getState()[key] ?? { draft: readStoredDraft(key), beingSent: [], isAtRisk: false }

function readStoredDraft(key: string): ReviewDraft {
  const draft = readDraft(sessionStore.readJson(key, (value) => value !== null))
  return draft && draft.text.length <= MAX_LENGTH ? draft : EMPTY_DRAFT
}
