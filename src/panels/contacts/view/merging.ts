import { createOnce } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { request, type ListedContact } from '../contacts.ts'

export interface MergePreview {
  duplicate_name: string
  survivor_name: string
  filled_fields?: string[]
  conflicts?: { field: string; resolution: string }[]
  /** The versions that it was made from. */
  survivor_updated_at: string
  duplicate_updated_at: string
}

/** What the user has read, and of whom. */
export interface ReviewedMerge {
  duplicateId: number
  preview: MergePreview
}

const once = createOnce(request, 'client_request_id')
const UNCHANGED = 'I could not complete that contact merge. Nothing was changed.'
const UNVERIFIED = 'I could not verify that contact merge.'

/** Others that the user may change, up to a hundred. */
export async function loadDuplicates(survivorId: number, search: string, signal: AbortSignal) {
  const { data = [] } = await request<{ data?: ListedContact[] }>('/list', {
    query: { scope: 'all', per_page: 100, search: search || null },
    signal,
    fallback: 'I could not load the contacts available for merging.',
  })
  return data.filter(({ id, can_edit }) => id !== survivorId && can_edit)
}

export async function previewMerge(
  survivorId: number,
  duplicateId: number,
): Promise<ReviewedMerge> {
  const { preview } = await merge<{ preview?: MergePreview }>(
    survivorId,
    { duplicate_id: duplicateId, confirmed: false },
    { fallback: UNCHANGED, unreachable: UNCHANGED },
  )
  if (!preview) throw new Error('I could not verify a safe merge preview. Nothing was changed.')
  return { duplicateId, preview }
}

/** Merges those whom the preview named, as they were then. */
export async function confirmMerge(
  survivorId: number,
  { duplicateId, preview }: ReviewedMerge,
): Promise<void> {
  const { survivor_updated_at, duplicate_updated_at } = preview
  const { success, message } = await merge<{ success?: boolean; message?: string }>(
    survivorId,
    { duplicate_id: duplicateId, confirmed: true, survivor_updated_at, duplicate_updated_at },
    // Without an answer nobody knows what has become of it.
    {
      fallback: (status: number) => (status >= 500 ? UNVERIFIED : UNCHANGED),
      unreachable: UNVERIFIED,
    },
  )
  if (success !== true) throw new Error(message || UNVERIFIED)
}

const merge = <Answer>(survivorId: number, body: object, words: object) =>
  once<Answer>(path`/${survivorId}/merge`, {
    json: body,
    errors: ['error', 'message'],
    ...words,
  })
