import { useState } from 'react'
import type { useConfirmLeave } from '../../kit/context/index.ts'
import type { Action } from '../../kit/data/index.ts'
import { getReviewKey, type ReviewLibraryItem } from './reviews.ts'
import type { ListPosition } from './listPosition.ts'
import type { SavedReviewList } from './useReviewList.ts'

type LibraryView =
  | { name: 'list' }
  | { name: 'review'; review: ReviewLibraryItem }
  /** The form for saving an answer from a conversation as a review. */
  | { name: 'saveChat'; threadId: number }

const LIST_VIEW: LibraryView = { name: 'list' }

interface LibraryViewOptions {
  actionRunner: Action
  confirmLeave: ReturnType<typeof useConfirmLeave>
  list: SavedReviewList
  listPosition: ListPosition
  /** Id of the conversation that is open next to the library. */
  threadId: number | null
}

/**
 * What the library displays: the list, a review, or a form. The functions that open another view
 * first ask the user about unsaved input.
 */
export function useLibraryView(options: LibraryViewOptions) {
  const { actionRunner, confirmLeave, list, listPosition, threadId } = options
  const [view, setView] = useState(LIST_VIEW)

  function showView(newView: LibraryView) {
    actionRunner.clearError()
    setView(newView)
  }
  return {
    isListOpen: view.name === 'list',
    /** The review that is displayed, or null. */
    openedReview: view.name === 'review' ? view.review : null,
    /**
     * Id of the conversation from which the user is saving an answer as a review. Null if the form
     * for this isn't displayed.
     */
    threadIdToSave: view.name === 'saveChat' ? view.threadId : null,
    openReview(review: ReviewLibraryItem) {
      confirmLeave(() => {
        listPosition.focusOnReturn(review)
        showView({ name: 'review', review })
      })
    },
    /** Opens the form for saving an answer from the conversation. */
    openSaveChatForm() {
      if (threadId) confirmLeave(() => showView({ name: 'saveChat', threadId }))
    },
    goBackToReviewList() {
      confirmLeave(() => {
        showView(LIST_VIEW)
        void list.reload()
      })
    },
    /** Returns to the list, unless the user has opened another review in the meantime. */
    closeReviewIfOpen(key: string) {
      setView((current) =>
        current.name === 'review' && getReviewKey(current.review) === key ? LIST_VIEW : current,
      )
    },
  }
}
