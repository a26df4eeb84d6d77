/*
 * Puts an open review into the library's frame, below a button that calls `library.backToList`.
 * The button is disabled while `library.isBusy` is set, so it can't be used to leave the review
 * then.
 */
import type { ReactNode } from 'react'
import { UiIcon } from '../../kit/icons/index.ts'
import { LibraryFrame } from './LibraryFrame.tsx'
import type { ReviewLibrary } from './useReviewLibrary.ts'

interface DetailFrameProps {
  library: ReviewLibrary
  children: ReactNode
}

/** One review in the library itself, with the way back to all. */
export function DetailFrame({ library, children }: DetailFrameProps) {
  return (
    <LibraryFrame library={library}>
      <button
        type="button"
        className="qv-tool-back qv-review-back"
        disabled={library.isBusy}
        onClick={library.backToList}
      >
        <UiIcon name="back" />
        All reviews
      </button>
      {children}
    </LibraryFrame>
  )
}
