import { lazyPiece } from '../../../../kit/ui/lazyPiece.tsx'

/** How far a collection of emails is, for other panels: `<EmailFormExportResults uuid={…} />`. */
export const EmailFormExportResults = lazyPiece(
  async () => ({ default: (await import('./EmailFormExportResults.tsx')).EmailFormExportResults }),
  () => null,
)
