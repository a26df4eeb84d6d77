import { warnBeforeUnload } from '../../kit/context/index.ts'
import { isAnyUploadInProgress } from '../../lib/http.ts'
import type { Step } from './steps.ts'

/**
 * Warns before the page is closed during an upload. On slow connections, photos take minutes to
 * upload. This isn't one of the steps in `later`, because users can send a file as soon as the page is
 * displayed.
 */
export const warnDuringUploads: Step = ({ chat }) =>
  warnBeforeUnload(() => chat.isSendingFiles() || isAnyUploadInProgress())
