import { lazyPanel } from '../../kit/ui/lazyPanel.tsx'
import { lazySection } from '../../kit/ui/lazySection.tsx'

const OUTLINE = { shape: 'text', count: 2 } as const

/**
 * Panel with the full report of one routine result. It is displayed instead of the list from which
 * it was opened.
 */
export const RoutineFindingsReport = lazyPanel(() => import('./report/RoutineFindingsReport.tsx'))

/**
 * Lists the documents that a routine has read or created in a run:
 * `<RoutineRunAttachments runId={…} suppliedFiles={…} collapsible />`.
 */
export const RoutineRunAttachments = lazySection(
  async () => ({
    default: (await import('./report/RoutineRunAttachments.tsx')).RoutineRunAttachments,
  }),
  OUTLINE,
)

/**
 * Creates and opens the clouded PDF of a comparison: the checked document with clouds drawn around
 * the deviations.
 */
export const CloudedPdfActions = lazySection(
  async () => ({ default: (await import('./report/CloudedPdfActions.tsx')).CloudedPdfActions }),
  OUTLINE,
)
