import type { Conversation } from '../conversation.ts'
import { isObjectWithFields, toArrayOrEmpty, type Fields } from '../../../lib/read.ts'
import type { UploadStatus } from '../records.ts'

const SHOWN_MS = 8000

/** Displays for a few seconds how the service has processed the files of a message. */
export function showUploadStatusTemporarily(
  { setState }: Conversation,
  event: Fields,
): UploadStatus {
  const status: UploadStatus = {
    files: toArrayOrEmpty<UploadStatus['files'][number]>(event['files']).filter(isObjectWithFields),
    summary: isObjectWithFields(event['summary']) ? event['summary'] : {},
  }
  if (Number(status.summary.failed) > 0)
    console.warn('[UPLOAD] Some files failed to process:', status.files.filter(hasUploadFailed))
  setState({ uploadStatus: status })
  const clearUploadStatus = () =>
    setState((state) => (state.uploadStatus === status ? { uploadStatus: null } : {}))
  setTimeout(clearUploadStatus, SHOWN_MS)
  return status
}

const hasUploadFailed = ({ status }: UploadStatus['files'][number]) =>
  status === 'failed' || status === 'processing_failed'
