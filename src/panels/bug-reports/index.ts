import { lazyComponent } from '../../kit/ui/lazyComponent.tsx'

/**
 * Shows super admins how the responses of a conversation were created, while they are impersonating
 * a user: `<QaReplayReviewOverlay threadId={…} />`.
 */
export const QaReplayReviewOverlay = lazyComponent(
  () => import('./inspector/QaReplayReviewOverlay.tsx'),
  () => null,
)
