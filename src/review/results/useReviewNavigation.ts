import { useState } from 'react'
import { useStableCallback } from '../../kit/data/index.ts'
import {
  getStoredOriginalView,
  type DocumentVersion,
  type OriginalView,
} from '../document/DocumentPane.tsx'
import { NO_SCROLL_REQUEST } from '../document/useScrollToFinding.ts'
import { getReadyAnnotatedPdf, type DocumentReview, type Id } from '../record/review.ts'

export type ReviewNavigation = ReturnType<typeof useReviewNavigation>

/**
 * What the user is looking at in a review: the findings or the document, and the selected finding.
 * Also returns the functions that lead from a finding to its text in the document and back.
 */
export function useReviewNavigation(record: DocumentReview | undefined) {
  /** On narrow screens, only the selected tab is visible. */
  const [tab, setTab] = useState<'findings' | 'document'>('findings')
  const [documentVersion, setDocumentVersion] = useState<DocumentVersion>('annotated')
  const [originalView, setOriginalView] = useState<OriginalView>(getStoredOriginalView)
  const [selectedId, setSelectedId] = useState<Id | null>(null)
  /** The last request to scroll to a finding in the list of findings. */
  const [listScrollRequest, setListScrollRequest] = useState(NO_SCROLL_REQUEST)
  /** The last request to scroll to a finding in the document. */
  const [documentScrollRequest, setDocumentScrollRequest] = useState(NO_SCROLL_REQUEST)

  // If the review has no annotated PDF yet, select the original. Otherwise, the annotated PDF would
  // replace it later, while the user is reading. An effect would show the wrong version for a moment.
  if (record && documentVersion === 'annotated' && !getReadyAnnotatedPdf(record.annotation))
    setDocumentVersion('original')

  return {
    tab,
    setTab,
    documentVersion,
    setDocumentVersion,
    originalView,
    setOriginalView,
    selectedId,
    selectFinding: setSelectedId,
    listScrollRequest,
    documentScrollRequest,
    showInList: useStableCallback((findingId: Id) => {
      setSelectedId(findingId)
      setTab('findings')
      setListScrollRequest(({ requestCount }) => ({ findingId, requestCount: requestCount + 1 }))
    }),
    showInDocument: useStableCallback((findingId: Id) => {
      setSelectedId(findingId)
      setDocumentVersion('original')
      setTab('document')
      setDocumentScrollRequest(({ requestCount }) => ({
        findingId,
        requestCount: requestCount + 1,
      }))
    }),
    openAnnotatedPdf() {
      setDocumentVersion('annotated')
      setTab('document')
    },
  }
}
