import { lazySection } from '../../../../kit/ui/lazySection.tsx'

/**
 * Shows the progress and results of a task that collects data from emails, also in other panels:
 * `<EmailFormExportResults uuid={…} />`.
 */
export const EmailFormExportResults = lazySection(
  async () => ({ default: (await import('./EmailFormExportResults.tsx')).EmailFormExportResults }),
  { count: 1 },
)
