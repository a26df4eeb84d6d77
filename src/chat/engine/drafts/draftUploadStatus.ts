import { createHttpClient } from '../../../lib/http.ts'
import { pollUntilStopped } from '../../../lib/poll.ts'
import { isObjectWithFields, parseNumericId } from '../../../lib/read.ts'
import { isTemporaryFailure } from '../../../lib/retryTemporaryFailures.ts'
import { path } from '../../../lib/urls.ts'

/**
 * A file that is uploaded while the user is still writing. After canceling it, late responses are
 * ignored.
 */
export interface DraftUpload {
  phase: 'uploading' | 'preparing' | 'ready' | 'failed'
  /**
   * Upload progress of the file. It only reaches 100 when the service has confirmed the file. Null
   * if the request can't report progress.
   */
  percent: number | null
  /** ID of the file, once the service has stored it. */
  id: number | null
  /**
   * Whether the service can only use a limited preview of the file to answer questions, because it
   * can't look up single passages in it.
   */
  hasLimitedPreview: boolean
  error: string | null
  /** Whether a message includes the file, so that it can no longer be canceled or retried. */
  isInMessage: boolean
}

/** An upload with everything that is needed to continue or cancel it. */
export interface UploadEntry {
  file: File
  /** Identifies the upload, even before the service has assigned a file ID. */
  token: string
  upload: DraftUpload
  /** Resolves when the upload has succeeded or failed. Never rejects. */
  whenFinished: Promise<void>
  cancelController: AbortController
  stopPoll: (() => void) | null
}

const POLL_MS = 1500
/** Uploads whose processing status is being polled. */
const polledEntries = new Set<UploadEntry>()
const listeners = new Set<() => void>()

const request = createHttpClient({ fallbackMessage: 'The file could not be looked up.' })

const getUploadUrl = ({ token }: UploadEntry) => path`/chat/upload/draft/${token}`

/** Calls `listener` when the state of an upload changes. Returns a function that unsubscribes. */
export function subscribeToDraftUploads(listener: () => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

export function notifyDraftChange(): void {
  for (const listener of listeners) listener()
}

/**
 * Updates the file's status from the service. Returns whether the service has the file.
 * Rejects while the service is unavailable, because uploading the file would fail, too.
 */
export async function checkDraftUpload(entry: UploadEntry): Promise<boolean> {
  if (entry.cancelController.signal.aborted) return false
  const response = await request(getUploadUrl(entry), {
    cache: 'no-store',
    timeoutMs: 10_000,
  }).catch((failure: unknown) => {
    if (isTemporaryFailure(failure)) throw failure
    return { file: null }
  })
  return applyDraftFileRecord(entry, response.file)
}

/** Ignores all further responses for the upload, and deletes the file from the service. */
export function abortAndDeleteUpload(entry: UploadEntry): void {
  entry.cancelController.abort()
  entry.stopPoll?.()
  request(getUploadUrl(entry), { method: 'DELETE', keepalive: true }).catch(() => {})
}

/**
 * Updates the upload from the service's record. Returns false if the record doesn't contain the ID
 * of a stored file.
 */
export function applyDraftFileRecord(entry: UploadEntry, record: unknown): boolean {
  const { id: value, status, document } = isObjectWithFields(record) ? record : {}
  const id = parseNumericId(value)
  if (!id) return false
  const { failed, pending, targeted_read_ready } = isObjectWithFields(document) ? document : {}
  const isPending = pending === true || status === 'pending'
  updateDraftUpload(entry, {
    id,
    percent: 100,
    phase: failed === true ? 'failed' : isPending ? 'preparing' : 'ready',
    hasLimitedPreview: targeted_read_ready !== true,
    error: failed === true ? NOT_PREPARED : null,
  })
  return true
}

export function updateDraftUpload(entry: UploadEntry, changes: Partial<DraftUpload>): void {
  if (entry.cancelController.signal.aborted) return
  entry.upload = { ...entry.upload, ...changes }
  startOrStopPreparationPoll(entry)
  notifyDraftChange()
}

/** Polls while the service is processing the file and no message includes it. */
function startOrStopPreparationPoll(entry: UploadEntry): void {
  const { phase, isInMessage } = entry.upload
  const shouldPoll = phase === 'preparing' && !isInMessage
  if (shouldPoll) entry.stopPoll ??= startDraftUploadPoll(entry)
  else {
    entry.stopPoll?.()
    entry.stopPoll = null
  }
}

function startDraftUploadPoll(entry: UploadEntry): () => void {
  polledEntries.add(entry)
  const stop = pollUntilStopped(() => checkDraftUpload(entry), {
    // Poll each file less often when there are several. Otherwise, a few documents exceed the rate
    // limit.
    everyMs: () => POLL_MS * polledEntries.size,
    firstRun: 'later',
  })
  return () => {
    polledEntries.delete(entry)
    stop()
  }
}

const NOT_PREPARED =
  'This file could not be prepared. Your message and other files can still be sent.'
