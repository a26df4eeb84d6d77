import { lazyPart } from '../../../../kit/ui/lazyPart.tsx'

/** How far a collection of emails is, for other panels: `<EmailFormExportResults uuid={…} />`. */
export const EmailFormExportResults = lazyPart(
  async () => ({ default: (await import('./EmailFormExportResults.tsx')).EmailFormExportResults }),
  { count: 1 },
)
