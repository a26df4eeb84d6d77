import { createClient } from '../../lib/http.ts'
import { normalizeExtensionList } from './extensions.ts'

/** Where in the app files are chosen; the service has rules of its own for each place. */
export type UploadSurface =
  | 'chat_send'
  | 'document_review'
  | 'file_library'
  | 'company_documents'
  | 'chat_upload'
  | 'document_comparison'
  | 'chat_import'

export interface UploadPolicy {
  limits: {
    max_files: number
    max_each_bytes: number
    max_total_bytes: number
    /** Larger allowances for files of some extensions. */
    max_each_bytes_by_extension?: Record<string, number>
  }
  formats: {
    /** In lower case, without the dot. */
    extensions: readonly string[]
    /** Ready-made for a file field. */
    accept?: string
  }
  messages?: {
    too_many_files?: string
    unsupported_extension?: string
    file_size_exceeded?: string
    aggregate_size_exceeded?: string
  }
  labels?: { summary?: string }
  /** The largest files that are shown in place. */
  preview?: {
    max_text_bytes?: number
    max_text_label?: string
    max_pdf_bytes?: number
    max_pdf_label?: string
  }
  lifecycle?: {
    /** Files are uploaded while the user is still writing. */
    upload_on_select?: boolean
    /** A stored file can be bound to the request that uses it. */
    file_binding_supported?: boolean
    /** Documents are processed after the answer to their upload. */
    async_ingestion_enabled?: boolean
  }
}

const request = createClient({
  errors: [],
  fallback: (status) => `Upload policy unavailable (${status})`,
})

const known = new Map<UploadSurface, UploadPolicy>()
const asked = new Map<UploadSurface, Promise<UploadPolicy>>()

/** Asked for once in the page's life; a failure isn't kept. */
export function getUploadPolicy(surface: UploadSurface = 'chat_send'): Promise<UploadPolicy> {
  const policy = known.get(surface)
  if (policy) return Promise.resolve(policy)
  const asking = asked.get(surface) ?? load(surface).finally(() => asked.delete(surface))
  asked.set(surface, asking)
  return asking
}

export const knownUploadPolicy = (surface: UploadSurface = 'chat_send'): UploadPolicy | null =>
  known.get(surface) ?? null

async function load(surface: UploadSurface): Promise<UploadPolicy> {
  const policy = await request<Partial<UploadPolicy>>('/api/files/upload-policy', {
    query: { surface },
  })
  const { max_files, max_each_bytes, max_total_bytes } = policy.limits ?? {}
  if (!max_files || !max_each_bytes || !max_total_bytes)
    throw new Error('Upload policy response is incomplete.')
  const complete = { ...policy, formats: { extensions: [], ...policy.formats } } as UploadPolicy
  known.set(surface, complete)
  return complete
}

/** Whether files are stored first, and the request that uses them names only their ids. */
export const storesFilesFirst = ({ lifecycle }: UploadPolicy): boolean =>
  lifecycle?.file_binding_supported === true && lifecycle.async_ingestion_enabled === true

/** For the `accept` of a file field; `only` narrows what the policy allows. */
export function uploadAcceptAttribute(
  policy: UploadPolicy | null,
  only: readonly string[] = [],
): string | undefined {
  if (only.length === 0) return policy?.formats.accept
  const wanted = normalizeExtensionList(only)
  const allowed = policy
    ? policy.formats.extensions.filter((each) => wanted.has(each))
    : [...wanted]
  return allowed.map((extension) => `.${extension}`).join(',')
}

export const uploadPolicySummary = (policy: UploadPolicy | null): string =>
  policy?.labels?.summary || 'Quorvin checks the current file limits when you select files.'
