import type { Loaded, RefreshGroup } from '../../../kit/data/index.ts'
import type { PublishingProgram } from '../../../publishing/index.ts'
import type { ReviewState } from '../review/useNewsletterReviewState.ts'
import type { Audience, NewsletterData, View } from '../newsletters.ts'

/** Props that all views of the newsletters panel receive. */
export interface NewsletterViewProps extends SharedViewProps {
  /** The newsletters, reports and other data for the selected audience. */
  newsletterData: NewsletterData
  reloadNewsletterData: Loaded<NewsletterData>['reload']
}

/** Props that the panel passes to the selected view unchanged. */
export interface SharedViewProps {
  /** The selected list of recipients. Undefined if all audiences are selected. */
  audience: Audience | undefined
  /** Other data that the panel's "Refresh" button also reloads. */
  refreshGroup: RefreshGroup
  /** Whether the user has Work access. Without it, they can only view newsletters. */
  canWork: boolean
  /** Puts a request into the chat input and closes the panel. */
  prefillChatInput: (text: string) => void
  onShowView: (view: View) => void
  /**
   * State of the view in which the user reviews a draft. It's kept when the user switches to
   * another view.
   */
  reviewState: ReviewState
  /**
   * Called after a newsletter draft was created. Opens the view in which the user reviews drafts.
   */
  onDraftCreated: (draftId: number | string, message: string) => void
  onOpenProgram: (program: PublishingProgram) => void
}

/**
 * Returns props for a button that only users with Work access can click:
 * `<Button {...getWorkAccessButtonProps(canWork)}>`.
 */
export const getWorkAccessButtonProps = (canWork: boolean) =>
  canWork ? {} : { disabled: true, title: 'View only — ask an administrator for Work access' }
