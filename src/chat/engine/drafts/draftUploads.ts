import { createHttpClient, isNoResponseError, RequestError } from '../../../lib/http.ts'
import { createUuid } from '../../../lib/ids.ts'
import { withUploadRetries, isTemporaryFailure } from '../../../lib/retryTemporaryFailures.ts'
import { createConcurrencyLimiter } from '../../../lib/createConcurrencyLimiter.ts'
import { pollUntilStopped } from '../../../lib/poll.ts'
import { isNativeApp } from '../../../lib/session.ts'
import { path } from '../../../lib/urls.ts'
import { parseNumericId, isObjectWithFields, toArrayOrEmpty } from '../../../lib/read.ts'
import { uploadDraftAttachment } from './uploadDraftAttachment.ts'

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

interface UploadEntry {
  file: File
  token: string
  draft: DraftUpload
  /** Resolves when the upload has succeeded or failed. Never rejects. */
  whenFinished: Promise<void>
  cancelController: AbortController
  stopPoll: (() => void) | null
}

const POLL_MS = 1500
/**
 * Upload only two files at a time. Browsers allow six connections per server, and other requests
 * need some of them.
 */
const runInQueue = createConcurrencyLimiter(2)
const entries = new WeakMap<File, UploadEntry>()
/** Uploads whose processing status is being polled. */
const polledEntries = new Set<UploadEntry>()
const listeners = new Set<() => void>()

const request = createHttpClient({ fallbackMessage: 'The file could not be looked up.' })

export const getDraftUpload = (file: File): DraftUpload | undefined => entries.get(file)?.draft

/** Calls `listener` when the state of an upload changes. Returns a function that unsubscribes. */
export function subscribeToDraftUploads(listener: () => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

function notifyDraftChange(): void {
  for (const listener of listeners) listener()
}

/** Starts to upload a file, unless its upload was already started. */
export function startDraftUpload(file: File, model?: string): void {
  if (entries.has(file)) return
  const entry: UploadEntry = {
    file,
    token: createUuid(),
    draft: {
      phase: 'uploading',
      percent: 0,
      id: null,
      hasLimitedPreview: false,
      error: null,
      isInMessage: false,
    },
    whenFinished: Promise.resolve(),
    cancelController: new AbortController(),
    stopPoll: null,
  }
  entries.set(file, entry)
  entry.whenFinished = uploadFileWithRetries(entry, model)
}

/** Cancels the upload and deletes the file from the service. */
export function cancelDraftUpload(file: File): void {
  const entry = entries.get(file)
  if (!entry || entry.draft.isInMessage) return
  entry.cancelController.abort()
  entry.stopPoll?.()
  entries.delete(file)
  request(getUploadUrl(entry), { method: 'DELETE', keepalive: true }).catch(() => {})
  notifyDraftChange()
}

export function retryDraftUpload(file: File, model?: string): void {
  const entry = entries.get(file)
  if (!entry || entry.draft.isInMessage || entry.draft.phase !== 'failed') return
  const hasPreparationFailed = entry.draft.id !== null
  if (hasPreparationFailed) {
    // The service has stored the file, so upload it again as a new one.
    cancelDraftUpload(file)
    startDraftUpload(file, model)
    return
  }
  updateDraftUpload(entry, { phase: 'uploading', error: null })
  entry.whenFinished = checkDraftUpload(entry)
    .catch(() => false)
    .then((isReceived) => (isReceived ? undefined : uploadFileWithRetries(entry, model)))
}

/** Marks the uploads as part of a message, so that clearing the composer doesn't cancel them. */
export const retainDraftUploads = (files: readonly File[]): void =>
  markUploadsInMessage(files, true)

/**
 * Marks the uploads as no longer part of a message after it was rejected. Users can cancel and
 * retry them again.
 */
export const releaseDraftUploads = (files: readonly File[]): void =>
  markUploadsInMessage(files, false)

/** Cancels uploads even if they are part of a message. */
export function releaseAndCancelDraftUploads(files: readonly File[]): void {
  releaseDraftUploads(files)
  files.forEach(cancelDraftUpload)
}

function markUploadsInMessage(files: readonly File[], isInMessage: boolean): void {
  for (const file of files) {
    const entry = entries.get(file)
    if (entry) updateDraftUpload(entry, { isInMessage })
  }
}

/** Resolves when the uploads of these files have succeeded or failed. */
export async function waitForDraftUploads(files: readonly File[]): Promise<void> {
  await Promise.all(files.flatMap((file) => entries.get(file)?.whenFinished ?? []))
}

/**
 * Uploads a file. If an attempt fails, the file may still have reached the service, so this checks
 * that right after the failure, and again before the next attempt.
 */
async function uploadFileWithRetries(entry: UploadEntry, model: string | undefined): Promise<void> {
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
    // The check got a response, so the connection works.
    throw isNoResponseError(failure) ? createErrorWithFewerRetries() : failure
  }
}

/** Uploads are retried for a shorter time after an HTTP error than after a lost connection. */
const createErrorWithFewerRetries = () => new RequestError(NOT_FINISHED, 'http', 503)

/**
 * Updates the file's status from the service. Returns whether the service has the file.
 * Rejects while the service is unavailable, because uploading the file would fail, too.
 */
async function checkDraftUpload(entry: UploadEntry): Promise<boolean> {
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

/**
 * Updates the upload from the service's record. Returns false if the record doesn't contain the ID
 * of a stored file.
 */
function applyDraftFileRecord(entry: UploadEntry, record: unknown): boolean {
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

function updateDraftUpload(entry: UploadEntry, changes: Partial<DraftUpload>): void {
  if (entry.cancelController.signal.aborted) return
  entry.draft = { ...entry.draft, ...changes }
  startOrStopPreparationPoll(entry)
  notifyDraftChange()
}

/** Polls while the service is processing the file and no message includes it. */
function startOrStopPreparationPoll(entry: UploadEntry): void {
  const { phase, isInMessage } = entry.draft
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

const getUploadUrl = ({ token }: UploadEntry) => path`/chat/upload/draft/${token}`

const NOT_FINISHED =
  'Upload did not finish. Retry this file, or send your message with the other files.'
const NOT_PREPARED =
  'This file could not be prepared. Your message and other files can still be sent.'
