import { lazyComponent } from '../../kit/ui/lazyComponent.tsx'

/**
 * The QA Inspector. Shows super admins, while they are impersonating a user, how the assistant's
 * responses in a conversation were created: `<QaReplayReviewOverlay threadId={…} />`.
 */
export const QaReplayReviewOverlay = lazyComponent(
  () => import('./inspector/QaReplayReviewOverlay.tsx'),
  () => null,
)
