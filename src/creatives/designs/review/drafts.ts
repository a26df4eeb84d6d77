import { useEffect, useState } from 'react'
import { createStore } from 'zustand/vanilla'
import { guardPage } from '../../../kit/context/index.ts'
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
  /** The browser has refused to store it: it goes with the page. */
  isAtRisk: boolean
}

/** Those of this visit: a review that was left while it was sent hears of it when it is back. */
const drafts = createStore<Readonly<Record<string, Kept>>>(() => ({}))

export function useReviewDraft(key: string): Kept {
  const [stored] = useState(() => ({ draft: readStored(key), isAtRisk: false }))
  useEffect(() => guardPage(() => drafts.getState()[key]?.isAtRisk === true), [key])
  return useStore(drafts, (known) => known[key]) ?? stored
}

export function keepReviewDraft(key: string, draft: ReviewDraft): void {
  if (!draft.text) sessionStore.remove(key)
  const isAtRisk = draft.text !== '' && !sessionStore.writeJson(key, draft)
  drafts.setState({ [key]: { draft, isAtRisk } })
}

/** What was typed meanwhile is another comment. */
export function endReviewDraft(key: string, sent: ReviewDraft): void {
  if (readStored(key).text === sent.text)
    keepReviewDraft(key, { text: '', anchor: null, page: sent.page })
}

function readStored(key: string): ReviewDraft {
  const draft = readDraft(sessionStore.readJson(key, (value) => value !== null))
  return draft && draft.text.length <= MAX_LENGTH ? draft : { text: '', anchor: null, page: 0 }
}
