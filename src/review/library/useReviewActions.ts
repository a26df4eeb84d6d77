import type { Action } from '../../kit/data/index.ts'
import { confirmAction, useToast } from '../../kit/ui/index.ts'
import {
  deleteReview,
  getReviewKey,
  saveChatReview,
  type NewChatReview,
  type ReviewLibraryItem,
} from './reviews.ts'
import type { SavedReviewList } from './useReviewList.ts'

interface ReviewActionsOptions {
  actionRunner: Action
  list: SavedReviewList
  /** Returns to the list, unless the user has opened another review in the meantime. */
  closeReviewIfOpen: (key: string) => void
}

/** The actions that save an answer from the chat as a review, and delete a review. */
export function useReviewActions({ actionRunner, list, closeReviewIfOpen }: ReviewActionsOptions) {
  const toast = useToast()
  return {
    /** Whether an action of the library is running. */
    isBusy: actionRunner.busy,

    /** Called by the form for saving an answer, which shows the progress and errors itself. */
    async save(review: NewChatReview): Promise<ReviewLibraryItem> {
      const { id } = await saveChatReview(review)
      toast('Chat review saved.')
      void list.reload()
      // Don't take the review from the list, which may be filtered and is still reloading.
      return {
        kind: 'chat',
        source_id: id,
        title: review.title,
        document_name: '',
        document_mime: '',
        files: [],
        status: 'saved',
        happened_at: new Date().toISOString(),
        can_manage: true,
        pending: false,
      }
    },

    remove(review: ReviewLibraryItem) {
      if (!confirmAction(DELETE_QUESTION)) return
      const key = getReviewKey(review)
      void actionRunner.run(`delete ${key}`, review.title, async () => {
        await deleteReview(review)
        closeReviewIfOpen(key)
        list.removeReview(key)
        void list.reload()
        toast('Review record deleted. Documents retained.')
      })
    },
    isBeingDeleted: (review: ReviewLibraryItem) =>
      actionRunner.isBusy(`delete ${getReviewKey(review)}`),
  }
}

const DELETE_QUESTION =
  'Delete this review record? Its original documents, generated files and conversation will remain.'
