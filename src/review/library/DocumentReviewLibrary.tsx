import { useLayoutEffect, useRef } from 'react'
import { FilePreviewPanel } from '../../files/index.ts'
import { isFocusLostOrOnFallback } from '../../kit/ui/index.ts'
import { canAnimate, MENU_MOTION } from '../../kit/motion/index.ts'
import { ReviewList } from './ReviewList.tsx'
import { SaveChatReviewView } from './SaveChatReviewView.tsx'
import { getReviewKey } from './reviews.ts'
import {
  useReviewLibrary,
  type ReviewLibrary,
  type ReviewLibraryProps,
} from './useReviewLibrary.ts'
import { REVIEW_VIEWS } from './views.ts'
import './review-library.css'

/** All saved document reviews: the list, or the review that is open. */
export default function DocumentReviewLibrary(props: ReviewLibraryProps) {
  const library = useReviewLibrary(props)
  const viewKey = getLibraryViewKey(library)
  const pane = useLibraryViewTransition(viewKey)
  const name = library.preview.document?.name ?? library.view.openedReview?.title
  return (
    <div
      ref={pane}
      tabIndex={-1}
      // Label this element, because it gets the focus: screen readers then announce which review is
      // open.
      {...(name && { role: 'group', 'aria-label': name })}
      className="qv-review-pane"
      data-review-view={viewKey}
    >
      <CurrentReviewLibraryView key={viewKey} library={library} />
    </div>
  )
}

/** Identifies the view that `CurrentReviewLibraryView` displays. Both check in the same order. */
function getLibraryViewKey({ preview, view }: ReviewLibrary): string {
  const { openedReview, threadIdToSave } = view
  if (preview.document) return `file:${preview.document.id}`
  if (openedReview) return getReviewKey(openedReview)
  return threadIdToSave ? 'save' : 'list'
}

function CurrentReviewLibraryView({ library }: { library: ReviewLibrary }) {
  const { preview, panelProps } = library
  const { openedReview, threadIdToSave } = library.view
  if (preview.document)
    return (
      <FilePreviewPanel
        file={{ size: 0, ...preview.document }}
        isOpen={panelProps.isOpen}
        onClose={panelProps.onClose}
        onBack={preview.close}
        backLabel={openedReview ? 'Back to review' : 'Back to reviews'}
      />
    )
  const ReviewView = openedReview && REVIEW_VIEWS[openedReview.kind]
  if (ReviewView) return <ReviewView item={openedReview} library={library} />
  if (threadIdToSave) return <SaveChatReviewView library={library} threadId={threadIdToSave} />
  return <ReviewList library={library} />
}

/** Animates the next view: the list comes from the left, all others come from the right. */
function useLibraryViewTransition(viewKey: string) {
  const pane = useRef<HTMLDivElement>(null)
  const lastView = useRef(viewKey)
  useLayoutEffect(() => {
    const element = pane.current
    if (!element || lastView.current === viewKey) return
    lastView.current = viewKey
    // If the clicked element has been removed, move the focus here, so that keyboard users can
    // continue.
    if (isFocusLostOrOnFallback()) element.focus({ preventScroll: true })
    if (!canAnimate(element)) return
    const start = MENU_MOTION.offset(viewKey === 'list' ? 'left' : 'right')
    element.animate({ opacity: [0, 1], transform: [start, 'none'] }, MENU_MOTION.timing)
  }, [viewKey])
  return pane
}
