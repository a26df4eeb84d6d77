import { useEffect, useState } from 'react'
import { createStore } from 'zustand/vanilla'
import { warnBeforeUnload } from '../../../kit/context/index.ts'
import { useStore } from '../../../kit/data/index.ts'
import { maybe, number, record, text, type Read } from '../../../lib/read.ts'
import { sessionStore } from '../../../lib/storage.ts'
import { readAnchor, type CreativeReview, type ReviewTarget } from './review.ts'

/** Feedback that the user has started to write about a version. */
const readDraft = record({ text, anchor: maybe(readAnchor), page: number })

export type ReviewDraft = Read<typeof readDraft>

export const MAX_LENGTH = 4000

export const draftKey = ({ draft_scope: scope }: CreativeReview, target: ReviewTarget): string =>
  `qv_creative_review_draft_${scope}:${JSON.stringify(target)}`

interface Kept {
  draft: ReviewDraft
  /** Comments that are being sent. The field is already free for the next one. */
  sent: readonly ReviewDraft[]
  /** The browser couldn't store the draft, so it is lost when the page is closed. */
  isAtRisk: boolean
}

/**
 * The drafts of this session. If the user leaves a review while a comment is being sent, the
 * outcome is here when they return.
 */
const drafts = createStore<Readonly<Record<string, Kept>>>(() => ({}))

export function useReviewDraft(key: string): Kept {
  const [stored] = useState(() => readKept(key))
  useEffect(() => warnBeforeUnload(() => drafts.getState()[key]?.isAtRisk === true), [key])
  return useStore(drafts, (known) => known[key]) ?? stored
}

export const keepReviewDraft = (key: string, draft: ReviewDraft): void =>
  keep(key, draft, readKept(key).sent)

/**
 * Clears the field while the comment is being sent. Until `endReviewDraft` is called, a reload
 * restores the text.
 */
export const takeReviewDraft = (key: string, draft: ReviewDraft): void =>
  keep(key, { ...NOTHING, page: draft.page }, [...readKept(key).sent, draft])

/**
 * If the comment couldn't be sent, puts it back into the field, above any text that was typed
 * since.
 */
export function endReviewDraft(key: string, ended: ReviewDraft, hasWorked: boolean): void {
  const { draft, sent } = readKept(key)
  const others = sent.filter((each) => each !== ended)
  keep(key, hasWorked ? draft : join(ended, draft), others)
}

const NOTHING: ReviewDraft = { text: '', anchor: null, page: 0 }

function keep(key: string, draft: ReviewDraft, sent: readonly ReviewDraft[]) {
  const whole = sent.reduceRight((below, above) => join(above, below), draft)
  if (!whole.text) sessionStore.remove(key)
  const isStored =
    !whole.text || (whole.text.length <= MAX_LENGTH && sessionStore.writeJson(key, whole))
  drafts.setState({ [key]: { draft, sent, isAtRisk: !isStored } })
}

const join = (above: ReviewDraft, below: ReviewDraft): ReviewDraft =>
  below.text
    ? { ...below, text: `${above.text}\n\n${below.text}`, anchor: below.anchor ?? above.anchor }
    : above

const readKept = (key: string): Kept =>
  drafts.getState()[key] ?? { draft: readStored(key), sent: [], isAtRisk: false }

function readStored(key: string): ReviewDraft {
  const draft = readDraft(sessionStore.readJson(key, (value) => value !== null))
  return draft && draft.text.length <= MAX_LENGTH ? draft : NOTHING
}
