import { getDefaultErrorMessageOptions, type CallOptions } from '../../../lib/http.ts'
import {
  readAnyValue,
  flag,
  list,
  optional,
  object,
  text,
  type Read,
  type Reader,
} from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { readListedContact, request } from '../contacts.ts'

const readPreview = object({
  duplicate_name: text,
  survivor_name: text,
  filled_fields: list(text),
  conflicts: list(object({ field: text, resolution: text })),
  /**
   * Versions of both contacts when the user reviewed the merge. If one has changed since, the
   * service rejects the merge.
   */
  survivor_updated_at: readAnyValue,
  duplicate_updated_at: readAnyValue,
})

type MergePreview = Read<typeof readPreview>

/** The merge of two contacts that the user has reviewed. */
export interface ReviewedMerge {
  duplicateId: number
  preview: MergePreview
}

const idempotentRequest = createIdempotentClient(request, 'client_request_id')
const UNCHANGED = 'I could not complete that contact merge. Nothing was changed.'
const UNVERIFIED = 'I could not verify that contact merge.'

/** Loads contacts that can be merged into this one: up to 100 others that the user can edit. */
export async function loadMergeCandidates(survivorId: number, search: string, signal: AbortSignal) {
  const { data } = await request('/list', {
    read: object({ data: list(readListedContact) }),
    query: { scope: 'all', per_page: 100, search: search || null },
    signal,
    fallbackMessage: 'I could not load the contacts available for merging.',
  })
  return data.filter((contact) => contact.id !== survivorId && contact.can_edit)
}

export async function previewContactMerge(
  survivorId: number,
  duplicateId: number,
): Promise<ReviewedMerge> {
  const { preview } = await requestMerge(
    survivorId,
    { duplicate_id: duplicateId, confirmed: false },
    object({ preview: optional(readPreview) }),
    getDefaultErrorMessageOptions(UNCHANGED),
  )
  if (!preview) throw new Error('I could not verify a safe merge preview. Nothing was changed.')
  return { duplicateId, preview }
}

/**
 * Merges two contacts after the user has reviewed the preview of the result. The service rejects
 * this if one of the contacts has changed since the review.
 */
export async function mergeReviewedContacts(
  survivorId: number,
  { duplicateId, preview }: ReviewedMerge,
): Promise<void> {
  const { survivor_updated_at, duplicate_updated_at } = preview
  const { success, message } = await requestMerge(
    survivorId,
    { duplicate_id: duplicateId, confirmed: true, survivor_updated_at, duplicate_updated_at },
    object({ success: flag, message: text }),
    // Use a different error message if the service fails or doesn't respond, because the contacts
    // may have been merged anyway.
    {
      fallbackMessage: (status) => (status >= 500 ? UNVERIFIED : UNCHANGED),
      unreachable: UNVERIFIED,
    },
  )
  if (!success) throw new Error(message || UNVERIFIED)
}

interface MergeRequestBody extends Partial<
  Pick<MergePreview, 'survivor_updated_at' | 'duplicate_updated_at'>
> {
  duplicate_id: number
  /** False to load a preview, true to merge the contacts. */
  confirmed: boolean
}

function requestMerge<Answer>(
  survivorId: number,
  body: MergeRequestBody,
  read: Reader<Answer>,
  errorMessages: Pick<CallOptions, 'fallbackMessage' | 'unreachable'>,
) {
  // `create` stores the request's id, so that a retry never merges twice, even after the page was
  // reloaded. A preview changes nothing, so it doesn't need this.
  const send = body.confirmed ? idempotentRequest.create : idempotentRequest.update
  return send(path`/${survivorId}/merge`, {
    json: body,
    read,
    errorMessageSources: ['error', 'message'],
    ...errorMessages,
  })
}
