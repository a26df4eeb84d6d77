import { asIs, flag, list, maybe, record, text, type Read, type Reader } from '../../../lib/read.ts'
import { createOnce, type Once } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { readListedContact, request } from '../contacts.ts'

const readPreview = record({
  duplicate_name: text,
  survivor_name: text,
  filled_fields: list(text),
  conflicts: list(record({ field: text, resolution: text })),
  /** The versions that it was made from. */
  survivor_updated_at: asIs,
  duplicate_updated_at: asIs,
})

type MergePreview = Read<typeof readPreview>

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
  const { data } = await request('/list', {
    read: record({ data: list(readListedContact) }),
    query: { scope: 'all', per_page: 100, search: search || null },
    signal,
    fallback: 'I could not load the contacts available for merging.',
  })
  return data.filter((contact) => contact.id !== survivorId && contact.can_edit)
}

export async function previewMerge(
  survivorId: number,
  duplicateId: number,
): Promise<ReviewedMerge> {
  const { preview } = await merge(
    'set',
    survivorId,
    record({ preview: maybe(readPreview) }),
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
  const { success, message } = await merge(
    'add',
    survivorId,
    record({ success: flag, message: text }),
    { duplicate_id: duplicateId, confirmed: true, survivor_updated_at, duplicate_updated_at },
    // Without an answer nobody knows what has become of it.
    {
      fallback: (status: number) => (status >= 500 ? UNVERIFIED : UNCHANGED),
      unreachable: UNVERIFIED,
    },
  )
  if (!success) throw new Error(message || UNVERIFIED)
}

const merge = <Answer>(
  kind: keyof Once,
  survivorId: number,
  read: Reader<Answer>,
  body: object,
  words: object,
) =>
  once[kind](path`/${survivorId}/merge`, {
    json: body,
    read,
    errors: ['error', 'message'],
    ...words,
  })
