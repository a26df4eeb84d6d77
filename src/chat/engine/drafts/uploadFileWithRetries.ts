import { createConcurrencyLimiter } from '../../../lib/createConcurrencyLimiter.ts'
import { isNoResponseError, RequestError } from '../../../lib/http.ts'
import { isObjectWithFields, toArrayOrEmpty } from '../../../lib/read.ts'
import { withUploadRetries } from '../../../lib/retryTemporaryFailures.ts'
import { isNativeApp } from '../../../lib/session.ts'
import {
  applyDraftFileRecord,
  checkDraftUpload,
  updateDraftUpload,
  type UploadEntry,
} from './draftUploadStatus.ts'
import { uploadDraftAttachment } from './uploadDraftAttachment.ts'

/**
 * Upload only two files at a time. Browsers allow six connections per server, and other requests
 * need some of them.
 */
const runInQueue = createConcurrencyLimiter(2)

const NOT_FINISHED =
  'Upload did not finish. Retry this file, or send your message with the other files.'

/**
 * Uploads a file. Never rejects. If an attempt fails, the file may still have reached the service, so
 * this checks that right after the failure, and again before the next attempt.
 */
export async function uploadFileWithRetries(
  entry: UploadEntry,
  model: string | undefined,
): Promise<void> {
  updateDraftUpload(entry, { phase: 'uploading', percent: isNativeApp() ? null : 0, error: null })
  let isRetry = false
  const uploadUnlessReceived = async () => {
    if (isRetry && (await checkDraftUpload(entry))) return
    isRetry = true
    await uploadFile(entry, model)
  }
  // Retry within the queue: while one upload waits for the connection, those behind it wait, too,
  // and their time limits don't start yet.
  await runInQueue(() =>
    withUploadRetries(uploadUnlessReceived, entry.cancelController.signal),
  ).catch(() => updateDraftUpload(entry, { phase: 'failed', error: NOT_FINISHED }))
}

/** Uploads a file without retries. Rejects if the service hasn't received it. */
async function uploadFile(entry: UploadEntry, model: string | undefined): Promise<void> {
  const { file, token, cancelController } = entry
  const { signal } = cancelController
  const onProgress = (percent: number) => updateDraftUpload(entry, { percent })
  signal.throwIfAborted()
  try {
    const response = await uploadDraftAttachment(file, { token, model, signal, onProgress })
    const [record] = toArrayOrEmpty(isObjectWithFields(response) ? response['files'] : null)
    if (!applyDraftFileRecord(entry, record)) throw new Error(NOT_FINISHED)
  } catch (failure) {
    if (await checkDraftUpload(entry)) return
    if (!isNoResponseError(failure)) throw failure
    // The check got a response, so the connection works. `withUploadRetries` gives up sooner after an
    // error response than after a lost connection.
    throw new RequestError(NOT_FINISHED, 'http', 503)
  }
}
