import { createClient, errorText, RequestError } from '../../lib/http.ts'
import { flag, id, isFields, list, number, type Read, record, text } from '../../lib/read.ts'
import { path } from '../../lib/urls.ts'

/** One of the chosen files, as the service judges its deletion. */
const readEntry = record({
  id,
  name: text,
  size: number,
  /** Otherwise it is in use and stays. */
  can_delete: flag,
  /** What would lose access to it. */
  warnings: list(text),
  /** Why it stays. */
  blocked: list(text),
  /** Proves to the service that this review was made: it goes back as it came. */
  confirmation: (value: unknown) => value ?? null,
})

export type DeletionReviewEntry = Read<typeof readEntry>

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
  const { files, unavailable_count: unavailable } = await request('/api/files/deletion-review', {
    method: 'POST',
    json: { ids },
    signal,
    read: record({ files: list(readEntry), unavailable_count: number }),
    unreachable: UNCHECKED,
  })
  return {
    deletable: files.filter((entry) => entry.can_delete),
    kept: files.filter((entry) => !entry.can_delete),
    unavailable,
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
    const response = await request(path`/api/files/${id}`, {
      method: 'DELETE',
      goneIsDone: false,
      json: { confirmation },
      read: 'response',
    })
    return { ok: true, body: fieldsIn(await response.json()) }
  } catch (failure) {
    if (!(failure instanceof RequestError)) return { ok: false, body: null }
    return failure.status === 404
      ? { ok: true, body: { success: true } }
      : { ok: false, body: fieldsIn(failure.body) }
  }
}

const fieldsIn = (body: unknown) => (isFields(body) ? body : null)
