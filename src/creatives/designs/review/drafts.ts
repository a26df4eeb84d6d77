import { useEffect, useState } from 'react'
import { createStore } from 'zustand/vanilla'
import { warnBeforeUnload } from '../../../kit/context/index.ts'
import { useStore } from '../../../kit/data/index.ts'
import { maybe, number, record, text, type Read } from '../../../lib/read.ts'
import { sessionStore } from '../../../lib/storage.ts'
import { readAnchor, type CreativeReview, type ReviewTarget } from './review.ts'

/** What somebody has begun to write about a version. */
const readDraft = record({ text, anchor: maybe(readAnchor), page: number })

export type ReviewDraft = Read<typeof readDraft>

export const MAX_LENGTH = 4000

export const draftKey = ({ draft_scope: scope }: CreativeReview, target: ReviewTarget): string =>
  `qv_creative_review_draft_${scope}:${JSON.stringify(target)}`

interface Kept {
  draft: ReviewDraft
  /** On their way: the field is free for the next one. */
  sent: readonly ReviewDraft[]
  /** The browser has refused to store it: it goes with the page. */
  isAtRisk: boolean
}

/** Those of this visit: a review that was left while it was sent hears of it when it is back. */
const drafts = createStore<Readonly<Record<string, Kept>>>(() => ({}))

export function useReviewDraft(key: string): Kept {
  const [stored] = useState(() => readKept(key))
  useEffect(() => warnBeforeUnload(() => drafts.getState()[key]?.isAtRisk === true), [key])
  return useStore(drafts, (known) => known[key]) ?? stored
}

export const keepReviewDraft = (key: string, draft: ReviewDraft): void =>
  keep(key, draft, readKept(key).sent)

/** It leaves its field. What `endReviewDraft` hasn't ended is there again after a reload. */
export const takeReviewDraft = (key: string, draft: ReviewDraft): void =>
  keep(key, { ...NOTHING, page: draft.page }, [...readKept(key).sent, draft])

/** What has failed comes back above what was typed since. */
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
