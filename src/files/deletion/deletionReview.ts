import { createClient, errorText, RequestError } from '../../lib/http.ts'
import { path } from '../../lib/urls.ts'

/** One of the chosen files, as the service judges its deletion. */
export interface DeletionReviewEntry {
  id: number
  name: string
  size: number
  /** False: it is in use and stays. */
  can_delete: boolean
  /** What would lose access to it. */
  warnings?: readonly string[]
  /** Why it stays. */
  blocked?: readonly string[]
  /** Proves to the service that this review was made. */
  confirmation: unknown
}

export interface DeletionReview {
  deletable: readonly DeletionReviewEntry[]
  kept: readonly DeletionReviewEntry[]
  unavailable: number
}

const request = createClient({
  errors: ['error', 'message'],
  fallback: 'Dependency review unavailable.',
})

export async function reviewDeletion(
  ids: readonly number[],
  signal: AbortSignal,
): Promise<DeletionReview> {
  const answer = await request<{ files?: DeletionReviewEntry[]; unavailable_count?: number }>(
    '/api/files/deletion-review',
    { method: 'POST', json: { ids }, signal, unreachable: UNCHECKED },
  )
  const files = answer.files ?? []
  return {
    deletable: files.filter(({ can_delete }) => can_delete === true),
    kept: files.filter(({ can_delete }) => can_delete !== true),
    unavailable: Number(answer.unavailable_count) || 0,
  }
}

const UNCHECKED = 'Unable to check these files. Nothing was deleted.'

export interface DeletionResult {
  entry: DeletionReviewEntry
  /** Why it may still be there. */
  failure: string | null
}

export async function deleteFile(entry: DeletionReviewEntry): Promise<DeletionResult> {
  const { ok, body } = await askToDelete(entry)
  // Without a readable answer nobody knows whether it is gone.
  if (!body) return { entry, failure: UNCONFIRMED }
  if (ok && body['success'] === true) return { entry, failure: null }
  return { entry, failure: errorText(body, ['error', 'message']) ?? 'The file was not deleted.' }
}

const UNCONFIRMED = 'Could not confirm deletion. Refresh Files before retrying.'

async function askToDelete({ id, confirmation }: DeletionReviewEntry) {
  try {
    const response = await request<Response>(path`/api/files/${id}`, {
      method: 'DELETE',
      goneIsDone: false,
      json: { confirmation },
      read: 'response',
    })
    return { ok: true, body: fieldsOf(await response.json()) }
  } catch (failure) {
    if (!(failure instanceof RequestError)) return { ok: false, body: null }
    return failure.status === 404
      ? { ok: true, body: { success: true } }
      : { ok: false, body: fieldsOf(failure.body) }
  }
}

const fieldsOf = (body: unknown) =>
  typeof body === 'object' && body !== null ? (body as Record<string, unknown>) : null
