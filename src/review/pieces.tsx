import { lazyPiece } from '../kit/ui/lazyPiece.tsx'
import { Skeleton } from '../kit/ui/lists/Skeleton.tsx'

/** One potential concern about a building code, which is no finding: `<AdvisoryCard advisory={…} />`. */
export const AdvisoryCard = lazyPiece(
  () => import('./advisories/AdvisoryCard.tsx'),
  () => <Skeleton count={1} />,
)
