/*
 * Shows how far the upload of one attached file has come and offers a retry after a failure. The
 * status lives outside React, and the component subscribes to it, so progress appears without
 * changes to the props.
 */
import { useSyncExternalStore } from 'react'
import { getDraftUpload, retryDraftUpload } from '../../engine/drafts/draftUploads.ts'
import { subscribeToDraftUploads, type DraftUpload } from '../../engine/drafts/draftUploadStatus.ts'
import { useChatStore } from '../../useChatState.tsx'

/** Upload status of an attachment, with a button to retry a failed upload. */
export function AttachmentPreparationStatus({ file }: { file: File }) {
  const { model } = useChatStore()
  // React compares snapshots by identity, so `getDraftUpload` must return the same object until
  // the upload changes.
  const draft = useSyncExternalStore(subscribeToDraftUploads, () => getDraftUpload(file))
  if (!draft) return null
  const { phase, error, isInMessage } = draft
  return (
    <small className="qv-composer-upload" data-phase={phase} title={error ?? undefined}>
      <span aria-live={phase === 'uploading' ? 'off' : 'polite'}>{getUploadStatusText(draft)}</span>
      {phase === 'failed' && !isInMessage && (
        <button
          type="button"
          aria-label={`Retry ${file.name}`}
          onClick={() => retryDraftUpload(file, model.getSelected())}
        >
          Retry
        </button>
      )}
    </small>
  )
}

/**
 * A `percent` of 40 gives "Uploading 40%". The test is against null, so 0 gives "Uploading 0%" and
 * not the text without a number.
 */
function getUploadStatusText({ phase, percent, hasLimitedPreview, id }: DraftUpload): string {
  switch (phase) {
    case 'uploading':
      return percent === null ? 'Uploading…' : `Uploading ${percent}%`
    case 'preparing':
      return 'Uploaded · preparing'
    case 'ready':
      return hasLimitedPreview ? 'Uploaded · limited preview' : 'Prepared for your message'
    case 'failed':
      // An `id` means that the file had arrived and only the later step failed.
      return id ? 'Uploaded · preparation failed' : 'Upload failed'
  }
}
