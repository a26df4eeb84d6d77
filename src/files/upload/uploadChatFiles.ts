import { createClient } from '../../lib/http.ts'
import { csrfToken } from '../../lib/session.ts'
import type { UploadSurface } from './uploadPolicy.ts'
import { waitForFileProcessing } from './waitForFileProcessing.ts'

/** A file that the service has stored; it may still be reading it. */
export interface UploadedFile {
  id: number
  /** "pending" while the service still works on it. */
  status?: string
  status_url?: string
  name?: string
  title?: string
  original_name?: string
}

interface UploadTarget {
  surface: UploadSurface
  threadId?: number | null
  signal?: AbortSignal
}

const request = createClient({
  errors: ['error', 'message'],
  fallback: (status) => `Upload failed (${status}).`,
  xhr: true,
})

/** Stores files, and waits until the service has read them. */
export async function uploadChatFiles(
  files: readonly File[],
  { surface, threadId, signal }: UploadTarget,
): Promise<UploadedFile[]> {
  if (files.length === 0) return []
  const form = new FormData()
  form.append('_token', csrfToken())
  form.append('surface', surface)
  if (threadId && threadId > 0) form.append('thread_id', String(threadId))
  for (const file of files) form.append('files[]', file)
  const answer = await request<unknown>('/chat/upload', {
    method: 'POST',
    form,
    signal,
  })
  const uploaded = listIn(answer)
  await waitForFileProcessing(uploaded, { signal })
  return uploaded
}

function listIn(answer: unknown): UploadedFile[] {
  const { files, saved } = (answer ?? {}) as { files?: unknown; saved?: unknown }
  const list = [answer, files, saved].find((value) => Array.isArray(value)) ?? []
  return list as UploadedFile[]
}
