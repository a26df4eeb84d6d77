import { isIosBrowser } from '../../../lib/iosBrowser.ts'
import { isNativeApp } from '../../../lib/session.ts'

/**
 * Whether an iframe can display a whole PDF. If not, use `PdfPages`. Browsers on phones claim to
 * support PDFs, but only show the first page.
 */
export const canDisplayPdf = (): boolean =>
  navigator.pdfViewerEnabled && !isNativeApp() && !isIosBrowser(navigator)
