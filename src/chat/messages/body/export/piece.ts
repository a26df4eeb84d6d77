import { lazySection } from '../../../../kit/ui/lazySection.tsx'

/** Progress of an email collection, for other panels: `<EmailFormExportResults uuid={…} />`. */
export const EmailFormExportResults = lazySection(
  async () => ({ default: (await import('./EmailFormExportResults.tsx')).EmailFormExportResults }),
  { count: 1 },
)
