import { lazyComponent } from '../../kit/ui/lazyComponent.tsx'

/** For super admins who are impersonating a user: `<QaReplayReviewOverlay threadId={…} />`. */
export const QaReplayReviewOverlay = lazyComponent(
  () => import('./inspector/QaReplayReviewOverlay.tsx'),
  () => null,
)
