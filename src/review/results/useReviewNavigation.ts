import { useState } from 'react'
import { useStableCallback } from '../../kit/data/index.ts'
import {
  getStoredDocumentView,
  type DocumentVersion,
  type DocumentView,
} from '../document/DocumentPane.tsx'
import { NO_JUMP } from '../document/jump.ts'
import { getReadyAnnotatedPdf, type DocumentReview, type Id } from '../record/review.ts'

export type ReviewNavigation = ReturnType<typeof useReviewNavigation>

/**
 * What the user is looking at in a review: the findings or the document, and the selected finding.
 * Also returns the functions that jump from a finding to its text in the document and back.
 */
export function useReviewNavigation(record: DocumentReview | undefined) {
  /** On narrow screens, only the selected tab is visible. */
  const [tab, setTab] = useState<'findings' | 'document'>('findings')
  const [version, setVersion] = useState<DocumentVersion>('annotated')
  const [view, setView] = useState<DocumentView>(getStoredDocumentView)
  const [selectedId, setSelectedId] = useState<Id | null>(null)
  /** The last request to scroll to a finding in the list of findings. */
  const [listJump, setListJump] = useState(NO_JUMP)
  /** The last request to scroll to a finding in the document. */
  const [documentJump, setDocumentJump] = useState(NO_JUMP)

  // If the review has no annotated PDF yet, select the original. Otherwise, the annotated PDF would
  // replace it later, while the user is reading. An effect would show the wrong version for a moment.
  if (record && version === 'annotated' && !getReadyAnnotatedPdf(record.annotation))
    setVersion('original')

  return {
    tab,
    setTab,
    version,
    setVersion,
    view,
    setView,
    selectedId,
    selectFinding: setSelectedId,
    listJump,
    documentJump,
    showFinding: useStableCallback((findingId: Id) => {
      setSelectedId(findingId)
      setTab('findings')
      setListJump(({ times }) => ({ findingId, times: times + 1 }))
    }),
    findInDocument: useStableCallback((findingId: Id) => {
      setSelectedId(findingId)
      setVersion('original')
      setTab('document')
      setDocumentJump(({ times }) => ({ findingId, times: times + 1 }))
    }),
    openAnnotatedPdf() {
      setVersion('annotated')
      setTab('document')
    },
  }
}
