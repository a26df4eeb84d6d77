import { lazyPart } from '../../../../kit/ui/lazyPart.tsx'

/** Progress of an email collection, for other panels: `<EmailFormExportResults uuid={…} />`. */
export const EmailFormExportResults = lazyPart(
  async () => ({ default: (await import('./EmailFormExportResults.tsx')).EmailFormExportResults }),
  { count: 1 },
)
