import { createHttpClient } from '../../lib/http.ts'
import {
  dictionary,
  flag,
  list,
  optional,
  number,
  type Read,
  object,
  text,
} from '../../lib/read.ts'
import { normalizeExtensionList } from './extensions.ts'

/** Where in the app files are selected. The service has separate rules for each place. */
export type UploadSurface =
  | 'chat_send'
  | 'document_review'
  | 'file_library'
  | 'company_documents'
  | 'chat_upload'
  | 'document_comparison'
  | 'chat_import'

export const readUploadPolicy = object({
  limits: object({
    max_files: number,
    max_each_bytes: number,
    max_total_bytes: number,
    /** Higher size limits for files with certain extensions, in bytes. */
    max_each_bytes_by_extension: dictionary(number),
  }),
  formats: object({
    /** Allowed file extensions, in lowercase and without the dot. */
    extensions: list(text),
    /** Value for the `accept` attribute of a file field. */
    accept: text,
  }),
  messages: object({
    too_many_files: text,
    unsupported_extension: text,
    file_size_exceeded: text,
    aggregate_size_exceeded: text,
  }),
  labels: object({ summary: text }),
  /** Maximum size of files that can be previewed. */
  preview: object({
    max_text_bytes: optional(number),
    max_text_label: text,
    max_pdf_bytes: optional(number),
    max_pdf_label: text,
  }),
  lifecycle: object({
    /**
     * Whether files are uploaded as soon as they are selected, while the user is still typing the
     * message.
     */
    upload_on_select: flag,
    /** Whether files can be uploaded first, and then be linked to the request that uses them. */
    file_binding_supported: flag,
    /**
     * Whether the service processes documents in the background, after it has responded to their
     * upload.
     */
    async_ingestion_enabled: flag,
  }),
})

export type UploadPolicy = Read<typeof readUploadPolicy>

const request = createHttpClient({
  errorMessageSources: [],
  fallbackMessage: (status) => `Upload policy unavailable (${status})`,
})

const loadedPolicies = new Map<UploadSurface, UploadPolicy>()
const pendingRequests = new Map<UploadSurface, Promise<UploadPolicy>>()

/**
 * Returns the rules for uploads. They are only requested once per page load, unless the request
 * fails.
 */
export function getUploadPolicy(surface: UploadSurface = 'chat_send'): Promise<UploadPolicy> {
  const policy = loadedPolicies.get(surface)
  if (policy) return Promise.resolve(policy)
  const pendingRequest = pendingRequests.get(surface)
  if (pendingRequest) return pendingRequest
  const newRequest = loadAndCacheUploadPolicy(surface).finally(() =>
    pendingRequests.delete(surface),
  )
  pendingRequests.set(surface, newRequest)
  return newRequest
}

export const getLoadedUploadPolicy = (surface: UploadSurface = 'chat_send'): UploadPolicy | null =>
  loadedPolicies.get(surface) ?? null

async function loadAndCacheUploadPolicy(surface: UploadSurface): Promise<UploadPolicy> {
  const policy = await request('/api/files/upload-policy', {
    query: { surface },
    read: readUploadPolicy,
  })
  const { max_files, max_each_bytes, max_total_bytes } = policy.limits
  if (!max_files || !max_each_bytes || !max_total_bytes)
    throw new Error('Upload policy response is incomplete.')
  loadedPolicies.set(surface, policy)
  return policy
}

/**
 * Returns whether files are uploaded before the request that uses them. That request then only
 * contains their ids.
 */
export const shouldUploadFilesBeforeRequest = ({ lifecycle }: UploadPolicy): boolean =>
  lifecycle.file_binding_supported && lifecycle.async_ingestion_enabled

/**
 * Returns the `accept` attribute for a file field. `allowedExtensions` further limits what the
 * policy allows.
 */
export function uploadAcceptAttribute(
  policy: UploadPolicy | null,
  allowedExtensions: readonly string[] = [],
): string | undefined {
  if (allowedExtensions.length === 0) return policy?.formats.accept || undefined
  const requestedExtensions = normalizeExtensionList(allowedExtensions)
  const extensions = policy
    ? policy.formats.extensions.filter((each) => requestedExtensions.has(each))
    : [...requestedExtensions]
  return extensions.map((extension) => `.${extension}`).join(',')
}

export const uploadPolicySummary = (policy: UploadPolicy | null): string =>
  policy?.labels.summary || 'Quorvin checks the current file limits when you select files.'
