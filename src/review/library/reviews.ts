import { createClient } from '../../lib/http.ts'
import { createOnce } from '../../lib/retryIds.ts'
import { path } from '../../lib/urls.ts'
import type { ReportedResult } from '../../panels/routines/index.ts'

/** A full review of one document, a comparison of several, or an answer that was kept from the chat. */
export type ReviewKind = 'review' | 'comparison' | 'chat'

export interface ReviewLibraryItem {
  kind: ReviewKind
  /** The record's id among those of its kind. */
  source_id: number
  title: string
  document_name?: string | null
  document_mime?: string | null
  status: string
  happened_at: string
  files?: readonly ReviewDocumentLink[] | null
  /** The user may delete the record. */
  can_manage: boolean
  /** It is still running. */
  pending: boolean
}

/** A stored file that belongs to a review. */
export interface ReviewDocumentLink {
  id: number
  name: string
  mime: string
  size?: number | null
  direction?: string
  /** What it was in a comparison, in the service's words. */
  relationship?: string | null
  can_manage?: boolean
}

export interface ReviewQuery {
  kind: ReviewKind | 'all'
  status: 'completed' | 'all' | 'pending' | 'failed'
  q: string
  page: number
}

interface ReviewLibraryPage {
  items: readonly ReviewLibraryItem[]
  total: number
  last_page: number
  can_review: boolean
  can_compare: boolean
}

export interface SavedChatReview {
  title: string
  /** The answer, in Markdown. */
  body?: string | null
  /** What is wrong with the record. */
  error?: string | null
  thread_id?: number | null
  files?: readonly ReviewDocumentLink[] | null
  /** What the run of a comparison has found. */
  result?: ReportedResult | null
  run_id?: number | null
}

export interface ChatReviewCandidates {
  messages: readonly { id: number; created_at: string; message: string }[]
  files: readonly { id: number; original_name: string }[]
  /** What the lists cover, in the service's words. */
  coverage: string
}

export interface NewChatReview {
  message_id: number
  title: string
  file_ids: readonly number[]
}

export const FIRST_QUERY: ReviewQuery = { kind: 'all', status: 'completed', q: '', page: 1 }

export const NO_REVIEWS: ReviewLibraryPage = {
  items: [],
  total: 0,
  last_page: 1,
  can_review: false,
  can_compare: false,
}

const request = createClient({
  base: '/api/document-review-library',
  errors: ['message', 'error'],
  fallback: 'Could not load document reviews. Please try again.',
})
const once = createOnce(request)

export const loadReviews = async (query: ReviewQuery, signal: AbortSignal) => ({
  ...NO_REVIEWS,
  ...(await request<Partial<ReviewLibraryPage>>('', { query: { ...query }, signal })),
})

export const loadReview = ({ kind, source_id }: ReviewLibraryItem, signal: AbortSignal) =>
  request<SavedChatReview>(path`/${kind}/${source_id}`, { signal })

export const deleteReview = ({ kind, source_id }: ReviewLibraryItem) =>
  request(path`/${kind}/${source_id}`, { method: 'DELETE' })

export const loadCandidates = async (threadId: number, signal: AbortSignal) => ({
  ...{ messages: [], files: [], coverage: '' },
  ...(await request<Partial<ChatReviewCandidates>>(path`/chat-candidates/${threadId}`, { signal })),
})

export const saveChatReview = (json: NewChatReview) => once<{ id: number }>('/chat', { json })
