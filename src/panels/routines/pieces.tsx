import { lazyPiece } from '../../kit/ui/lazyPiece.tsx'
import { Skeleton } from '../../kit/ui/lists/Skeleton.tsx'

const loading = () => <Skeleton shape="text" count={2} />

/** The full report of one result, in the place of whatever listed it. */
export const RoutineFindingsReport = lazyPiece(
  () => import('./report/RoutineFindingsReport.tsx'),
  loading,
)

/** The documents of a run: `<RoutineRunAttachments runId={…} suppliedFiles={…} collapsible />`. */
export const RoutineRunAttachments = lazyPiece(
  async () => ({ default: (await import('./report/RunFiles.tsx')).RoutineRunAttachments }),
  loading,
)

/** Makes and shows a comparison's target with clouds around what deviates. */
export const CloudedPdfActions = lazyPiece(
  async () => ({ default: (await import('./report/CloudedPdf.tsx')).CloudedPdfActions }),
  loading,
)
