import type { IconName } from '../../kit/icons/index.ts'
import { formatDateTime } from '../../lib/time.ts'
import type { ReviewDocumentLink, ReviewKind, ReviewLibraryItem } from './reviews.ts'

export const REVIEW_TYPE_LABELS: Record<ReviewKind, string> = {
  review: 'Full Document Review',
  comparison: 'Comparison',
  chat: 'Simple Review',
}

export const REVIEW_TYPE_HELP: Record<ReviewKind, string> = {
  review:
    'This runs the lens workflow, which checks one document against the Quorvin playbooks you choose and any available compliance sources or connected services. Start it here or with the + button in chat. Use it for contracts, legal documents, specifications, NDAs, and employee agreements.',
  comparison:
    'Comparisons are made in Routines (Compare Documents), where several source documents are compared against a target: a specification and a schematic against a submittal, for example. Open a saved one here to see its complete routine result, with report downloads and clouded PDFs.',
  chat: 'Simple reviews happen in a regular chat and are saved only if you choose to save them. Saving keeps the response, the conversation, and the documents reviewed. It doesn’t run a full review.',
}

const STATUSES: readonly [label: string, statuses: RegExp][] = [
  ['Completed', /^(completed?|done|success|succeeded|saved)$/],
  ['Pending', /^(pending|queued|processing|in_progress|running|planning|awaiting_confirmation)$/],
]

export const reviewLibraryStatusLabel = (status: string): string =>
  STATUSES.find(([, statuses]) => statuses.test(status))?.[0] ?? status.replaceAll('_', ' ')

const FILE_TYPES = /\.(pdf|docx?|xlsx?|txt|png|jpe?g|svg)$/i

export function libraryDocumentTypeLabel(
  item: Pick<ReviewLibraryItem, 'title' | 'document_name' | 'document_mime'>,
): string {
  if (item.document_mime === 'application/pdf') return 'PDF'
  return FILE_TYPES.exec(item.document_name || item.title)?.[1]?.toUpperCase() ?? 'Document'
}

export const getDocumentIcon = (mime: string): IconName =>
  mime.startsWith('image/') ? 'image' : 'file'

const ROLES: Record<string, string> = { input: 'Original', output: 'Result' }

export const getDocumentRoleLabel = ({ direction }: ReviewDocumentLink): string =>
  ROLES[direction] ?? 'Related'

/**
 * Returns the name under which the list shows a review: the name of its document, if it has one.
 */
export const getReviewName = ({ document_name, title }: ReviewLibraryItem): string =>
  document_name || title

export function describeReview(item: ReviewLibraryItem): string {
  const { kind, status, title, happened_at } = item
  const parts = [
    reviewLibraryStatusLabel(status),
    REVIEW_TYPE_LABELS[kind],
    formatDateTime(happened_at),
    getReviewName(item) !== title && title,
  ]
  return parts.filter(Boolean).join(' · ')
}

/** Returns a text that says what deleting the record does, or why it isn't possible. */
export function getReviewDeletionHint({ can_manage, pending }: ReviewLibraryItem): string {
  if (pending) return 'Wait for the review to finish before deleting its record.'
  return can_manage
    ? 'Delete the review record; keep all documents.'
    : 'Only the owner or an administrator can delete this review.'
}
