import { lazyPanel } from '../../kit/ui/lazyPanel.tsx'
import { lazyPart } from '../../kit/ui/lazyPart.tsx'

const OUTLINE = { shape: 'text', count: 2 } as const

/** The full report of one result, in the place of whatever listed it. */
export const RoutineFindingsReport = lazyPanel(() => import('./report/RoutineFindingsReport.tsx'))

/** The documents of a run: `<RoutineRunAttachments runId={…} suppliedFiles={…} collapsible />`. */
export const RoutineRunAttachments = lazyPart(
  async () => ({ default: (await import('./report/RunFiles.tsx')).RoutineRunAttachments }),
  OUTLINE,
)

/** Makes and shows a comparison's target with clouds around what deviates. */
export const CloudedPdfActions = lazyPart(
  async () => ({ default: (await import('./report/CloudedPdf.tsx')).CloudedPdfActions }),
  OUTLINE,
)
