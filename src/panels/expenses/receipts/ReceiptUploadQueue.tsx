import { useStore } from '../../../kit/data/index.ts'
import { confirmAction, Notice } from '../../../kit/ui/index.ts'
import { BackgroundProgress } from '../BackgroundProgress.tsx'
import type { Uploads } from './uploads.ts'

interface UploadQueueProps {
  uploads: Uploads
  /**
   * True if a form is displayed below the upload queue. The progress line is then hidden, because
   * the form's fields would move each time the line appears or disappears. Errors are still shown.
   */
  isFormBelow: boolean
}

/**
 * Shows how many receipts are still being uploaded. Failed uploads stay until the user retries or
 * discards them.
 */
export function ReceiptUploadQueue({ uploads, isFormBelow }: UploadQueueProps) {
  const queue = useStore(uploads.store, (state) => state.queue)
  const pendingCount = queue.filter(({ error }) => error === null).length
  return (
    <>
      {pendingCount > 0 && !isFormBelow && (
        <BackgroundProgress>
          Working on your receipt…{pendingCount > 1 && ` ${pendingCount - 1} more waiting.`}
        </BackgroundProgress>
      )}
      {queue.map(
        (upload) =>
          upload.error !== null && (
            <Notice
              key={upload.key}
              tone="error"
              onRetry={() => uploads.retry(upload)}
              dismissLabel="Discard this receipt"
              onDismiss={() => {
                if (confirmAction('Discard this receipt? It hasn’t been saved.'))
                  uploads.discard(upload.key)
              }}
            >
              {upload.files.map(({ name }) => name).join(', ')}: {upload.error}
            </Notice>
          ),
      )}
    </>
  )
}
