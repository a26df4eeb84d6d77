import { createHttpClient, RequestError } from '../../lib/http.ts'
import { getResponseErrorText } from '../../lib/errorResponses.ts'
import {
  flag,
  id,
  isObjectWithFields,
  list,
  number,
  type Read,
  object,
  text,
} from '../../lib/read.ts'
import { path } from '../../lib/urls.ts'

/** A selected file, with the service's review of what its deletion would affect. */
const readReviewEntry = object({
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

const CHECK_FAILED = 'Unable to check these files. Nothing was deleted.'
const DELETE_UNCONFIRMED = 'Could not confirm deletion. Refresh Files before retrying.'

const request = createHttpClient({
  errorMessageSources: ['error', 'message'],
  fallbackMessage: 'Dependency review unavailable.',
})

export async function loadDeletionReview(
  fileIds: readonly number[],
  signal: AbortSignal,
): Promise<DeletionReview> {
  const { files, unavailable_count: unavailable } = await request('/api/files/deletion-review', {
    method: 'POST',
    json: { ids: fileIds },
    signal,
    read: object({ files: list(readReviewEntry), unavailable_count: number }),
    unreachable: CHECK_FAILED,
  })
  return {
    deletable: files.filter((entry) => entry.can_delete),
    kept: files.filter((entry) => !entry.can_delete),
    unavailable,
  }
}

export interface DeletionResult {
  entry: DeletionReviewEntry
  /** Why the file couldn't be deleted, or may still exist. Null if it was deleted. */
  failure: string | null
}

/** Deletes a file. Doesn't throw, but returns the `failure` of the `DeletionResult`. */
export async function deleteReviewedFile({
  id,
  confirmation,
}: DeletionReviewEntry): Promise<DeletionResult['failure']> {
  try {
    const response = await request(path`/api/files/${id}`, {
      method: 'DELETE',
      json: { confirmation },
      read: 'response',
      // Throw an error for a 404, which is handled below. Otherwise, the client would return an empty
      // object instead of the response.
      treats404AsSuccess: false,
    })
    const body: unknown = await response.json()
    const isDeleted = isObjectWithFields(body) && body['success'] === true
    return isDeleted ? null : describeDeletionFailure(body)
  } catch (error) {
    if (!(error instanceof RequestError)) return DELETE_UNCONFIRMED
    const wasAlreadyDeleted = error.status === 404
    return wasAlreadyDeleted ? null : describeDeletionFailure(error.body)
  }
}

function describeDeletionFailure(responseBody: unknown): string {
  // Without a readable response, it is unknown whether the file was deleted.
  if (!isObjectWithFields(responseBody)) return DELETE_UNCONFIRMED
  return getResponseErrorText(responseBody, ['error', 'message']) ?? 'The file was not deleted.'
}
