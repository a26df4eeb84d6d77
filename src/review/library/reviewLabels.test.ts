import { expect, test } from 'vitest'
import {
  getReviewDeletionHint,
  describeReview,
  libraryDocumentTypeLabel,
  reviewLibraryStatusLabel,
} from './reviewLabels.ts'
import { readLibraryItem } from './reviews.ts'

const item = readLibraryItem({
  kind: 'chat',
  source_id: 7,
  title: 'Plan.docx',
  status: 'saved',
  happened_at: '2024-03-01 14:05:00',
  can_manage: true,
  pending: false,
})!

test.each([
  ['saved', 'Completed'],
  ['awaiting_confirmation', 'Pending'],
  ['timed_out_again', 'timed out again'],
])('the review status %s is shown as %s', (status, label) => {
  expect(reviewLibraryStatusLabel(status)).toBe(label)
})

test.each([
  [{ document_name: 'scan' }, 'Document'],
  [{ document_name: 'scan', document_mime: 'application/pdf' }, 'PDF'],
  [{ document_name: '' }, 'DOCX'],
  [{ document_name: 'offer.exe' }, 'Document'],
])('the document type of %o is shown as %s', (document, label) => {
  expect(libraryDocumentTypeLabel({ ...item, ...document })).toBe(label)
})

test('in the list of reviews, the description doesn’t repeat the title, and the menu says why a record can’t be deleted', () => {
  expect(describeReview(item)).not.toContain('Plan.docx')
  expect(describeReview({ ...item, document_name: 'Plan.docx' })).not.toContain('Plan.docx')
  expect(describeReview({ ...item, document_name: 'p.pdf' })).toMatch(/ · Plan\.docx$/)
  expect(getReviewDeletionHint({ ...item, pending: true })).toMatch(/^Wait/)
  expect(getReviewDeletionHint({ ...item, can_manage: false })).toMatch(/^Only the owner/)
})
