import { createClient, errorText, hasSucceeded } from '../../lib/http.ts'
import { toFields, parseId } from '../../lib/read.ts'
import { createRetryIds, getIdHeader, canStillComplete } from '../../lib/retryIds.ts'
import { cutText } from '../../lib/text.ts'
import { path } from '../../lib/urls.ts'
import { NO_REFERENCES, type ImageOptions } from './options.ts'
import { imagePath, type SiteProvider } from './sites.ts'

/** What an image is made for, and what it is based on. */
export interface ImageOrder {
  siteId: number | string
  provider: SiteProvider
  /** "page", "post" or "event", as in the service's messages. */
  purpose: string
  /** Text that the image has to match. */
  context: string
  options: ImageOptions
  generationMode: GenerationMode
  /** The user's own image, which is either edited or used as inspiration. */
  reference: File | null
}

/** From instructions only, with an image as inspiration, or by editing the user's own image. */
export type GenerationMode = 'generate' | 'inspiration' | 'edit'

const CONTEXT_LIMIT = 6000
const TIMEOUT_MS = 600_000

const UNVERIFIED = 'The image could not be verified. Check My Files before trying again.'
const NOT_LOADED = 'Image saved, but preview could not load. Retry to retrieve the same image.'

const request = createClient({
  errorSources: ['error', 'response', 'message'],
  fallback: UNVERIFIED,
})

/**
 * Each image costs money. So the same request is repeated until its image has arrived, or until the
 * service reports a final failure.
 */
const retryIds = createRetryIds({
  key: 'qv_made_images',
  neverExpires: true,
  shouldKeepId: canStillComplete,
})

/** Returns why an image can't be generated yet, or null if it can. */
export function findMissingInput({
  context,
  options,
  reference,
  generationMode,
}: ImageOrder): string | null {
  const style = options.image_style.trim()
  if (generationMode === 'edit' && !style) return 'Describe what to change and preserve.'
  if (!context.trim() && !style) return 'Add the article topic first, or describe your image.'
  const hasExample = generationMode === 'inspiration' && options.image_reference_ids.length > 0
  return generationMode === 'generate' || reference || hasExample
    ? null
    : 'Choose or upload a reference image first.'
}

/** Resolves to the image when the service has generated and stored it. */
export function makeImage(order: ImageOrder, onSaved: () => void): Promise<File> {
  const { siteId, provider, reference } = order
  const fields = createFormFields(order)
  const address = imagePath(siteId, provider)
  const referenceInfo = reference && [reference.name, reference.size, reference.lastModified]
  return retryIds.add([address, fields, referenceInfo], async (id) => {
    const form = new FormData()
    for (const [name, value] of Object.entries(fields)) form.set(name, value)
    if (reference) form.set('reference_image', reference)
    const response = await request(address, {
      method: 'POST',
      form,
      headers: getIdHeader(id),
      isSuccess: hasSucceeded,
      timeoutMs: TIMEOUT_MS,
    })
    const fileId = getSavedFileId(response)
    onSaved()
    return downloadMadeImage(fileId, 'website', MESSAGES)
  })
}

function createFormFields({
  provider,
  purpose,
  context,
  options,
  reference,
  generationMode,
}: ImageOrder) {
  const platform = provider === 'wordpress' ? 'WordPress' : 'Quorvin Sites'
  const hasExamples = reference !== null || options.image_reference_ids.length > 0
  return {
    purpose,
    prompt: `For a ${platform} ${purpose}.\nContent context: ${cutText(context, CONTEXT_LIMIT)}`,
    reference_mode: generationMode === 'edit' ? 'edit' : hasExamples ? 'inspiration' : 'none',
    image_options: JSON.stringify({ ...options, ...(generationMode === 'edit' && NO_REFERENCES) }),
  }
}

/** Without a file id in the response, it is unknown whether there is an image. */
function getSavedFileId(response: Record<string, unknown>): number {
  if (response['success'] !== true || response['status'] !== 'succeeded')
    throw new Error(errorText(response, ['error', 'response']) ?? UNVERIFIED)
  const fileId = parseId(toFields(toFields(response['result'])['provider'])['file_id'])
  if (!fileId) throw new Error('No saved image reference was returned. Check My Files.')
  return fileId
}

const EXTENSIONS: Readonly<Record<string, string>> = {
  'image/jpeg': 'jpg',
  'image/webp': 'webp',
  'image/png': 'png',
}

const MESSAGES = { lost: NOT_LOADED, wrong: 'The saved file was not a supported image.' }

/** Downloads a generated image. The file is named after its purpose. */
export async function downloadMadeImage(
  fileId: number,
  purpose: string,
  messages: { lost: string; wrong: string },
): Promise<File> {
  const image = await request(path`/api/files/${fileId}/download`, {
    read: 'blob',
    timeoutMs: TIMEOUT_MS,
  }).catch(() => {
    throw new Error(messages.lost)
  })
  const extension = EXTENSIONS[image.type]
  if (!extension) throw new Error(messages.wrong)
  return new File([image], `${purpose}-${fileId}.${extension}`, {
    type: image.type,
    lastModified: fileId,
  })
}
