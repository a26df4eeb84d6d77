import { isIosBrowser } from '../../../lib/iosBrowser.ts'
import { isNativeShell } from '../../../lib/session.ts'

/**
 * Whether a frame shows a whole PDF; `PdfPages` does it elsewhere. Phones say that they have a
 * display, but it shows the first page alone.
 */
export const hasPdfDisplay = (): boolean =>
  navigator.pdfViewerEnabled && !isNativeShell() && !isIosBrowser(navigator)
