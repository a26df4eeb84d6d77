import { createHttpClient, RequestError } from '../../lib/http.ts'
import { getResponseErrorText } from '../../lib/errorResponses.ts'
import {
  flag,
  id,
  isObjectWithFields,
  list,
  number,
  type Read,
  record,
  text,
} from '../../lib/read.ts'
import { path } from '../../lib/urls.ts'

/** A selected file, with the service's review of what its deletion would affect. */
const readReviewEntry = record({
  id,
  name: text,
  size: number,
  /** Whether the file can be deleted. False if it is in use. */
  can_delete: flag,
  /** Warnings about what would lose access to the file, if it is deleted. */
  warnings: list(text),
  /** Why the file can't be deleted. */
  blocked: list(text),
  /**
   * Token that proves to the service that the user has reviewed the deletion. It is sent back
   * unchanged.
   */
  confirmation: (value: unknown) => value ?? null,
})

export type DeletionReviewEntry = Read<typeof readReviewEntry>

export interface DeletionReview {
  deletable: readonly DeletionReviewEntry[]
  kept: readonly DeletionReviewEntry[]
  unavailable: number
}

const request = createHttpClient({
  errorSources: ['error', 'message'],
  fallback: 'Dependency review unavailable.',
})

export async function loadDeletionReview(
  fileIds: readonly number[],
  signal: AbortSignal,
): Promise<DeletionReview> {
  const { files, unavailable_count: unavailable } = await request('/api/files/deletion-review', {
    method: 'POST',
    json: { ids: fileIds },
    signal,
    read: record({ files: list(readReviewEntry), unavailable_count: number }),
    unreachable: CHECK_FAILED,
  })
  return {
    deletable: files.filter((entry) => entry.can_delete),
    kept: files.filter((entry) => !entry.can_delete),
    unavailable,
  }
}

const CHECK_FAILED = 'Unable to check these files. Nothing was deleted.'

export interface DeletionResult {
  entry: DeletionReviewEntry
  /** Why the file couldn't be deleted, or may still exist. Null if it was deleted. */
  failure: string | null
}

export async function deleteReviewedFile(entry: DeletionReviewEntry): Promise<DeletionResult> {
  const { ok, body } = await requestFileDeletion(entry)
  // Without a readable response, it is unknown whether the file was deleted.
  if (!body) return { entry, failure: DELETE_UNCONFIRMED }
  if (ok && body['success'] === true) return { entry, failure: null }
  return {
    entry,
    failure: getResponseErrorText(body, ['error', 'message']) ?? 'The file was not deleted.',
  }
}

const DELETE_UNCONFIRMED = 'Could not confirm deletion. Refresh Files before retrying.'

async function requestFileDeletion({ id, confirmation }: DeletionReviewEntry) {
  try {
    const response = await request(path`/api/files/${id}`, {
      method: 'DELETE',
      treats404AsSuccess: false,
      json: { confirmation },
      read: 'response',
    })
    return { ok: true, body: toObjectOrNull(await response.json()) }
  } catch (failure) {
    if (!(failure instanceof RequestError)) return { ok: false, body: null }
    return failure.status === 404
      ? { ok: true, body: { success: true } }
      : { ok: false, body: toObjectOrNull(failure.body) }
  }
}

const toObjectOrNull = (body: unknown) => (isObjectWithFields(body) ? body : null)
