import { lazyPiece } from '../../kit/ui/lazyPiece.tsx'

/** For super admins who are impersonating a user: `<QaReplayReviewOverlay threadId={…} />`. */
export const QaReplayReviewOverlay = lazyPiece(
  () => import('./inspector/QaReplayReviewOverlay.tsx'),
  () => null,
)
