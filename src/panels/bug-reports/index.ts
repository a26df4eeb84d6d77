import { lazyPiece } from '../../kit/ui/lazyPiece.tsx'

/** For super admins who look at the app as somebody else: `<QaReplayReviewOverlay threadId={…} />`. */
export const QaReplayReviewOverlay = lazyPiece(
  () => import('./inspector/QaReplayReviewOverlay.tsx'),
  () => null,
)
