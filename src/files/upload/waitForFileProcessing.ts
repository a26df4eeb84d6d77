import { createClient } from '../../lib/http.ts'
import { pause } from '../../lib/pause.ts'
import { path } from '../../lib/urls.ts'
import type { UploadedFile } from './uploadChatFiles.ts'

const EVERY_MS = 1000

interface FileProcessingStatus {
  document?: { ready?: boolean; failed?: boolean; message?: string } | null
  ingestion?: { ready?: boolean; failed?: boolean; error_message?: string } | null
  file?: { status?: string } | null
}

const request = createClient({ errors: [], fallback: '' })

/** Settles when the service has read all of them; rejects when it can't read one, or not in time. */
export async function waitForFileProcessing(
  files: readonly UploadedFile[],
  { limitMs = 180_000, signal }: { limitMs?: number; signal?: AbortSignal | undefined } = {},
): Promise<void> {
  const deadline = Date.now() + Math.max(limitMs, EVERY_MS)
  let pending = files.filter(({ id, status }) => Number(id) > 0 && status === 'pending')
  while (pending.length > 0) {
    if (Date.now() > deadline) throw new Error(STILL_PENDING)
    const statuses = await Promise.all(pending.map((file) => readStatus(file, signal)))
    const isDone = pending.map(({ id }, position) => judge(id, statuses[position] ?? {}))
    pending = pending.filter((_, position) => !isDone[position])
    if (pending.length > 0) await pause(EVERY_MS, signal)
  }
}

const readStatus = ({ id, status_url }: UploadedFile, signal: AbortSignal | undefined) =>
  request<FileProcessingStatus>(status_url || path`/chat/file/${id}/status`, {
    fallback: `Quorvin could not confirm processing for file #${id}.`,
    signal,
  })

/** Whether the service is through with it; throws when it can't be read. */
function judge(id: number, { document, ingestion, file }: FileProcessingStatus): boolean {
  if (document?.failed === true || ingestion?.failed === true || file?.status === 'error')
    throw new Error(
      document?.message ||
        ingestion?.error_message ||
        `File #${id} did not pass secure document processing.`,
    )
  const hasStatus = Boolean(file?.status) && file?.status !== 'pending'
  return document?.ready === true || ingestion?.ready === true || hasStatus
}

const STILL_PENDING =
  'Quorvin still has one or more documents in secure processing. They remain saved; wait a moment and try again.'
